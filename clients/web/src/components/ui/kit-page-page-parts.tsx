// Samples of page headers, cards, and a text that lost its place.
import { ArrowLeft, Boxes, Plus } from 'lucide-react';
import { Button } from './Button.tsx';
import { Card } from './Card.tsx';
import { IconButton } from './IconButton.tsx';
import { LeftoverText } from './LeftoverText.tsx';
import { PageHeader } from './PageHeader.tsx';
import { rowLook } from './row-look.ts';

/**
 * Renders a fixed section of sample page headers, two cards and a leftover text, with no props or
 * state. The first header pairs a description with two actions in a fragment, while the second
 * puts a back button before a long title without spaces, so that its handling of a text wider than
 * the row can be seen. One card wraps plain text; the other is flush and pads its own list, whose
 * rows are keyed by name, so the names must stay distinct. The buttons have no click handlers, and
 * closing the leftover text runs an empty function.
 */
export function PagePartSamples() {
  return (
    <section id="page-parts" className="flex flex-col gap-4">
      <PageHeader
        title="Repositories"
        description="Agents work in copies of them."
        actions={
          <>
            <Button size="sm" variant="outline">
              Refresh
            </Button>
            <Button size="sm">
              <Plus /> Import repository
            </Button>
          </>
        }
      />
      <PageHeader
        before={
          <IconButton label="Back">
            <ArrowLeft />
          </IconButton>
        }
        title="harbor/timetables-with-a-name-that-somebody-made-far-too-long-for-any-window"
        actions={
          <Button size="sm" variant="outline">
            Edit
          </Button>
        }
      />
      <div className="grid grid-cols-2 gap-4">
        <Card
          title="Notifications"
          description="What reaches you while the window is closed."
          actions={
            <Button size="sm" variant="outline">
              Test
            </Button>
          }
        >
          Content of the card
        </Card>
        <Card title="Recent pods" flush>
          <div className="flex flex-col p-1">
            {['Refund bug', 'Seat map'].map((name) => (
              <button type="button" key={name} className={rowLook}>
                <Boxes />
                {name}
              </button>
            ))}
          </div>
        </Card>
      </div>
      <LeftoverText
        reason="API-4 was deleted while you were writing this"
        text="Reproduced, on the second attempt."
        onClose={() => {}}
        className="w-80"
      />
    </section>
  );
}
