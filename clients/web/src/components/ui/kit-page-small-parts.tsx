// Samples of small parts for rows and forms: avatars, segmented controls and so on.
import { Columns3, List } from 'lucide-react';
import { useState } from 'react';
import { Announcer } from './Announcer.tsx';
import { Avatar } from './Avatar.tsx';
import { announce } from './announcements.ts';
import { askForText } from './ask-for-text.ts';
import { Button } from './Button.tsx';
import { ChoiceTiles } from './ChoiceTiles.tsx';
import { CopyField } from './CopyField.tsx';
import { TextBoundary } from './ErrorBoundary.tsx';
import { RelativeTime } from './RelativeTime.tsx';
import { SecretInput } from './SecretInput.tsx';
import { SegmentedControl } from './SegmentedControl.tsx';
import { TextPrompt } from './text-prompt.tsx';
import { WebLink } from './WebLink.tsx';

/**
 * Renders samples of small parts in one section, with two pieces of state for the choices of its
 * controls. Both segmented controls read and write the same view, so a pick in one moves the
 * other, while the tiles keep a value of their own. Two buttons call functions whose partners are
 * drawn beside them: announce goes with the Announcer, askForText with the TextPrompt. The
 * picture's address uses the reserved .invalid domain, which never resolves, so that image can't
 * load.
 */
const PICTURE = 'https://picture.invalid/tom.png';

/**
 * Goes back from the current time by 60,000 ms per minute and gives an ISO string in UTC. At 12:00
 * UTC, 5 gives 11:55 of the same day. The clock is read on each call, so every render yields new
 * times.
 */
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();

/**
 * Throws as soon as React renders it, so it must stay inside a boundary; without one, the error
 * would unmount the whole root. TypeScript accepts it as a component because never fits every
 * return type.
 */
function Undrawable(): never {
  throw new Error('This sample always fails');
}

/**
 * The relative times cross four formats with four ages: 0 and 5 minutes, 60 * 30 = 1,800 minutes
 * or 30 hours, and 60 * 24 * 29 = 41,760 minutes or 29 days. The ages are also the keys within a
 * row, so they must differ.
 */
export function SmallPartSamples() {
  // Has to match an option in both segmented controls. The disabled option exists only in the
  // first one.
  const [view, setView] = useState('board');
  // Starts on the tile that isn't destructive. Its type is a plain string, so the compiler doesn't
  // tie it to the tiles' values.
  const [when, setWhen] = useState('later');
  return (
    <section id="small-parts" className="flex flex-col gap-4">
      <div className="flex items-center gap-3">
        {['size-5', 'size-6', 'size-7', 'size-8', 'size-10'].map((size) => (
          <Avatar key={size} name="mira" className={size} />
        ))}
        <Avatar kind="organization" name="Harbor" className="size-8 bg-primary text-primary-foreground" />
        <Avatar kind="pod" name="Refund bug" named />
        <Avatar kind="agent" name="Reviewer" named />
        <Avatar name="Tom" picture={PICTURE} named />
        <Avatar name="" />
      </div>
      <TextBoundary of="sample" text="Text that can't be drawn **as it was meant**">
        <Undrawable />
      </TextBoundary>
      <Announcer />
      <Button variant="outline" className="self-start" onClick={() => announce('mira: Ready when you are')}>
        Tell screen readers
      </Button>
      <div className="flex items-center gap-3">
        <SegmentedControl
          label="View"
          value={view}
          onValueChange={setView}
          options={[
            { value: 'board', label: 'Board', icon: <Columns3 /> },
            { value: 'list', label: 'List', icon: <List /> },
            { value: 'off', label: 'Disabled', disabled: true },
          ]}
        />
        <SegmentedControl
          label="View"
          size="sm"
          value={view}
          onValueChange={setView}
          options={[
            { value: 'board', label: '', title: 'Board', icon: <Columns3 /> },
            { value: 'list', label: '', title: 'List', icon: <List /> },
          ]}
        />
      </div>
      <ChoiceTiles
        className="grid-cols-2"
        label="When"
        value={when}
        onValueChange={setWhen}
        options={[
          {
            value: 'later',
            label: 'At the end',
            icon: <List />,
            description: 'Everything goes on until then.',
          },
          { value: 'now', label: 'Now', description: 'Nobody can undo it.', isDestructive: true },
        ]}
      />
      <div className="flex flex-wrap gap-4 text-muted-foreground tabular-nums">
        {(['ago', 'short', 'words', 'comment'] as const).map((format) => (
          <span key={format} className="flex gap-2">
            {[0, 5, 60 * 30, 60 * 24 * 29].map((minutes) => (
              <RelativeTime key={minutes} format={format} time={minutesAgo(minutes)} />
            ))}
          </span>
        ))}
        <RelativeTime time={undefined} missing="Never" />
      </div>
      <div>
        <Button
          type="button"
          variant="outline"
          onClick={() => void askForText({ title: 'Address of the image', label: 'Address' })}
        >
          Ask for a text
        </Button>
        <TextPrompt />
      </div>
      <div className="grid grid-cols-2 gap-3">
        <CopyField
          label="Address"
          value="https://harbor.example/hooks/a-long-address/that-has-no-room/in-here"
        />
        <CopyField label="Key" value="ck_live_8f3a11c09d" shortened="ck_live_8f3a…" />
        <CopyField label="Secret" value="ck_live_8f3a11c09d55aa" secret />
        <SecretInput aria-label="Token" defaultValue="ck_live_8f3a11c09d55aa" />
        <WebLink address="https://harbor.example" className="self-center text-primary">
          A page outside of the application
        </WebLink>
        <CopyField
          label="Command"
          wrap
          value={'corvantile-runner register --token 8f3a11c09d55aa8f3a11c0\ncorvantile-runner run'}
        />
      </div>
    </section>
  );
}
