// Every control of the kit in its states, on one page. Opened through kit.html while developing; never shipped.
import { Bell, Copy, GitBranch, Pencil, Plus, Repeat, Search, Settings, Trash2 } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { isThemeId, themeConfigs } from '@/theme/theme-configs.ts';
import { useTheme } from '@/theme/theme-provider.tsx';
import { Badge } from './Badge.tsx';
import { Button } from './Button.tsx';
import { CapitalsInput } from './CapitalsInput.tsx';
import { Checkbox } from './Checkbox.tsx';
import { ConfirmDialog, type ConfirmVariant } from './ConfirmDialog.tsx';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from './ContextMenu.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from './Dialog.tsx';
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from './DropdownMenu.tsx';
import { EmptyState } from './EmptyState.tsx';
import { ErrorState } from './ErrorState.tsx';
import { FormField } from './FormField.tsx';
import { IconButton } from './IconButton.tsx';
import { Input } from './Input.tsx';
import { Choices } from './kit-page-choices.tsx';
import { DetailSamples } from './kit-page-details.tsx';
import { EditorSample } from './kit-page-editor.tsx';
import { Lists } from './kit-page-lists.tsx';
import { PagePartSamples } from './kit-page-page-parts.tsx';
import { SmallPartSamples } from './kit-page-small-parts.tsx';
import { StateSamples } from './kit-page-states.tsx';
import { Logo } from './Logo.tsx';
import { Markdown } from './Markdown.tsx';
import { NewSecretDialog } from './NewSecretDialog.tsx';
import { Notice } from './Notice.tsx';
import { NotLoaded } from './NotLoaded.tsx';
import { OptionSelect } from './OptionSelect.tsx';
import { onDemand } from './on-demand.tsx';
import { Popover, PopoverContent, PopoverTrigger } from './Popover.tsx';
import { Progress } from './Progress.tsx';
import {
  ResponsiveDialog,
  ResponsiveDialogBody,
  ResponsiveDialogContent,
  ResponsiveDialogFooter,
  ResponsiveDialogHeader,
  ResponsiveDialogTitle,
} from './ResponsiveDialog.tsx';
import { SearchField } from './SearchField.tsx';
import { SkeletonRows } from './Skeleton.tsx';
import { Spinner } from './Spinner.tsx';
import { Switch } from './Switch.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from './Tabs.tsx';
import { Textarea } from './Textarea.tsx';
import { useConfirmDialog } from './use-confirm-dialog.ts';

/**
 * Shows the controls of the kit on one page, as groups of samples below a header with a theme
 * picker. Much of it is fixed markup, but Controls, Fields and Overlays each keep their own state,
 * and the theme picker works on the theme shared through useTheme. Overlays holds a single value
 * that names the open dialog, and the page's address can set its first value. Fields is used
 * twice, on the page and in the form dialog, with separate state. The graphs come through a
 * dynamic import, so a bundler can split them from the rest.
 */
const Graphs = onDemand(() => import('./kit-page-graphs.tsx'));

/**
 * Both Markdown samples draw this text, the second one compact and with mentions highlighted, so
 * the two looks can be compared. Backticks are escaped because a bare one would end the template
 * literal. Spaces and blank lines count: the two spaces before the numbered entry nest it in the
 * list, and the colon in the table's second row aligns the State column to the right.
 */
const SAMPLE_TEXT = `## What changed
The runner **reconnects** by itself; see [the notes](https://example.com) and \`relay-routes.ts\`.

- one list entry, for @mara.k
- another one
  1. nested

> A quote over two
> lines.

| Pod | State |
|---|---:|
| build | 12 |

\`\`\`
npm run build
\`\`\``;

/**
 * The children become direct items of one wrapping row, so siblings can be passed without a
 * wrapper, and those that don't fit move to the next line.
 */
function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-3">
      <h2 className="font-semibold text-base">{title}</h2>
      <div className="flex flex-wrap items-center gap-2">{children}</div>
    </section>
  );
}

/**
 * Has no state of its own: the selected tab follows the theme from useTheme, and a pick goes out
 * through setTheme and comes back as the new value. An entry added to themeConfigs gets a tab
 * without a change here.
 */
function ThemePicker() {
  const { theme, setTheme } = useTheme();
  // The tabs report an id as a string, so isThemeId checks it before setTheme gets it; an id that
  // fails is dropped and the theme stays. The icon is renamed to Icon because JSX takes a
  // lower-case tag for an HTML element.
  return (
    <Tabs value={theme} onValueChange={(id) => isThemeId(id) && setTheme(id)} className="w-auto">
      <TabsList>
        {themeConfigs.map(({ id, icon: Icon }) => (
          <TabsTrigger key={id} value={id}>
            <Icon className="size-4" /> {id}
          </TabsTrigger>
        ))}
      </TabsList>
    </Tabs>
  );
}

/**
 * Links two checkboxes and two switches through one flag: the first of each pair shows the flag,
 * the second its opposite, so a click on one changes all four. The tabs below them only get a
 * default value and keep track of their pick themselves.
 */
function Controls() {
  // The first of each pair stores the value it reports, while its opposite inverts the flag
  // instead. With the flag true, the second checkbox is clear and a click reports true; storing
  // that would change nothing, whereas inverting gives false and ticks it.
  const [on, setOn] = useState(true);
  return (
    <div className="flex flex-col gap-6">
      <Group title="Buttons">
        <Button>Create pod</Button>
        <Button variant="secondary">Secondary</Button>
        <Button variant="outline">Cancel</Button>
        <Button variant="ghost">Ghost</Button>
        <Button variant="destructive">Delete</Button>
        <Button variant="success">Approve</Button>
        <Button variant="warning">Stop for now</Button>
        <Button variant="link">Learn more</Button>
      </Group>
      <Group title="Sizes and states">
        <Button size="lg">Large</Button>
        <Button size="sm">
          <Plus /> Small
        </Button>
        <Button loading>Saving</Button>
        <Button disabled variant="outline">
          Disabled
        </Button>
        <IconButton label="Search" shortcut="mod+k">
          <Search />
        </IconButton>
        <IconButton label="Settings" size="lg">
          <Settings />
        </IconButton>
        <Button size="icon" variant="outline" aria-label="Bell">
          <Bell />
        </Button>
      </Group>
      <Group title="Tags and progress">
        <Badge>Default</Badge>
        <Badge variant="secondary">Secondary</Badge>
        <Badge variant="destructive">Failed</Badge>
        <Badge variant="outline">Outline</Badge>
        <Spinner />
        <Spinner size="sm" />
        <Progress value={40} />
        <Progress value={95} isCritical />
      </Group>
      <Group title="Choices">
        <Checkbox checked={on} onCheckedChange={setOn} aria-label="Check" />
        <Checkbox checked={!on} onCheckedChange={() => setOn(!on)} aria-label="Check" />
        <Switch checked={on} onCheckedChange={setOn} aria-label="Switch" />
        <Switch checked={!on} onCheckedChange={() => setOn(!on)} aria-label="Switch" />
        <Tabs defaultValue="pods" className="w-auto">
          <TabsList>
            <TabsTrigger value="pods">Pods</TabsTrigger>
            <TabsTrigger value="runners">Runners</TabsTrigger>
            <TabsTrigger value="off" disabled>
              Disabled
            </TabsTrigger>
          </TabsList>
          <TabsContent value="pods">Panel of the pods</TabsContent>
          <TabsContent value="runners">Panel of the runners</TabsContent>
        </Tabs>
      </Group>
    </div>
  );
}

/**
 * Keeps the values of three controls here and leaves the others to the DOM, as with the branch's
 * defaultValue. Each htmlFor repeats the id of the control inside its FormField, so the two must
 * be changed together.
 */
function Fields() {
  // Starts with part of a word, so the search field shows up filled rather than with its
  // placeholder. Nothing on the page is filtered by it.
  const [text, setText] = useState('bui');
  // Has to equal the value of an option. The first choice is the one with a detail text.
  const [mode, setMode] = useState('autopilot');
  // Stores what CapitalsInput reports, as it comes; no change of case happens here.
  const [variable, setVariable] = useState('LOG_LEVEL');
  return (
    <div className="flex flex-col gap-4">
      <SearchField value={text} onValueChange={setText} placeholder="Find a pod" />
      <FormField label="Name" htmlFor="name" required hint="Shown to everyone in the organisation.">
        <Input id="name" placeholder="build-agent" />
      </FormField>
      <FormField label="Branch" htmlFor="branch">
        <Input id="branch" defaultValue="mian" error="This branch does not exist." />
      </FormField>
      <OptionSelect
        label="Mode"
        value={mode}
        onChange={setMode}
        hint="Can be changed while the pod runs."
        options={[
          { value: '', text: 'Choose a mode', isPrompt: true },
          { value: 'autopilot', text: 'Autopilot', detail: '(asks when in doubt)' },
          { value: 'manual', text: 'Manual' },
          { value: 'none', text: 'Not available', disabled: true },
        ]}
      />
      <FormField label="Prompt" htmlFor="prompt">
        <Textarea id="prompt" placeholder="What should the agent do?" />
      </FormField>
      <Input disabled value="Disabled" />
      <CapitalsInput
        aria-label="Variable"
        className="font-mono"
        value={variable}
        onValueChange={setVariable}
      />
      <Notice>The pod could not be created: no runner is free.</Notice>
      <Notice tone="success">A new link is on its way.</Notice>
      <Notice tone="warning">This token shows only once.</Notice>
      <Notice tone="info" onDismiss={() => {}}>
        Runners are looked at once a minute.
      </Notice>
      <Notice tone="info" actions={<Button variant="link">Check payment status</Button>}>
        Waiting for payment confirmation…
      </Notice>
    </div>
  );
}

/**
 * Joins the names of three dialogs with the variants of ConfirmDialog, so one value tells both
 * which dialog is open and, for a confirmation, how it looks. A further dialog name must also be
 * excluded where confirmVariant is worked out, or it would open the confirmation.
 */
type Overlay = 'dialog' | 'responsive' | 'secret' | ConfirmVariant;

/**
 * Since one state names the open dialog, opening one of these replaces another. The popovers and
 * menus aren't part of that state. The last ConfirmDialog isn't either: it gets its props from
 * useConfirmDialog, and the button that calls confirm() waits for the answer.
 */
function Overlays() {
  // With ?open=secret in the address, the secret dialog is there from the start, which saves a
  // click after each reload. Without the parameter, get returns null and no dialog is open.
  const wanted = new URLSearchParams(location.search).get('open') as Overlay | null;
  // React uses the parameter for the first render only, so a closed dialog stays closed although
  // the address still names it. Nothing is written back to the address.
  const [open, setOpen] = useState<Overlay | null>(wanted);
  // The two results belong together: dialogProps go to the last ConfirmDialog, and confirm returns
  // what the button awaits. These texts are for that dialog alone; the other confirmation has its
  // own.
  const { dialogProps, confirm } = useConfirmDialog({
    title: 'Delete this pod?',
    subject: 'build-agent',
    description: 'Its terminal history is lost.',
    variant: 'destructive',
    confirmText: 'Delete',
  });
  // React draws nothing for a bare true or false, so the button's handler turns the result into
  // text first; a result of true makes the button read "Confirm true". The previous answer stays
  // until the next one arrives.
  const [answer, setAnswer] = useState('');
  // Ignores the value that onOpenChange passes. That works because these dialogs are opened by
  // setting the state; if one got a trigger of its own, the report that it opens would close it
  // again.
  const close = () => setOpen(null);
  // Gives undefined for null and for the three plain dialogs, and passes a variant through, which
  // also narrows the type. For example, 'destructive' opens the ConfirmDialog in that look, while
  // 'dialog' keeps it shut. No button here sets a variant, so one can only come from the address.
  const confirmVariant =
    open === null || open === 'dialog' || open === 'responsive' || open === 'secret' ? undefined : open;
  // The secret dialog is mounted only while it is wanted, so each opening starts with fresh state,
  // unlike its neighbours, which stay mounted and get an open flag. The confirmation's onConfirm
  // returns a promise that resolves after 800 ms, like an action that takes a moment. With
  // asChild, a Radix trigger passes its props to the element inside it instead of adding a button
  // around it.
  return (
    <Group title="Overlays">
      <Button variant="outline" onClick={() => setOpen('dialog')}>
        Dialog
      </Button>
      <Button variant="outline" onClick={() => setOpen('responsive')}>
        Form dialog
      </Button>
      <Button variant="outline" onClick={() => setOpen('secret')}>
        New secret
      </Button>
      <Button variant="outline" onClick={async () => setAnswer(String(await confirm()))}>
        Confirm {answer}
      </Button>
      <Popover>
        <PopoverTrigger asChild>
          <Button variant="outline">Popover</Button>
        </PopoverTrigger>
        <PopoverContent align="start" className="w-64">
          A short explanation with a <b>bold</b> word.
        </PopoverContent>
      </Popover>
      <DropdownMenu>
        <DropdownMenuTrigger asChild>
          <Button variant="outline">Menu</Button>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="start">
          <DropdownMenuLabel>Pod</DropdownMenuLabel>
          <DropdownMenuItem shortcut="mod+c">
            <Copy /> Copy key
          </DropdownMenuItem>
          <DropdownMenuItem>
            <Pencil /> Rename
          </DropdownMenuItem>
          <DropdownMenuCheckboxItem checked>Show finished</DropdownMenuCheckboxItem>
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive">
            <Trash2 /> Terminate
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <ContextMenu>
        <ContextMenuTrigger asChild>
          <div className="rounded-md border border-dashed px-3 py-2 text-muted-foreground">
            Secondary click
          </div>
        </ContextMenuTrigger>
        <ContextMenuContent>
          <ContextMenuItem>
            <Copy /> Copy
          </ContextMenuItem>
          <ContextMenuSeparator />
          <ContextMenuItem variant="destructive">
            <Trash2 /> Delete
          </ContextMenuItem>
        </ContextMenuContent>
      </ContextMenu>

      <Dialog open={open === 'dialog'} onOpenChange={close}>
        <DialogContent
          title="Rename pod"
          description="The new name shows everywhere at once."
          className="max-w-md"
        >
          <DialogBody>
            <FormField label="Name" htmlFor="rename">
              <Input id="rename" defaultValue="build-agent" />
            </FormField>
          </DialogBody>
          <DialogFooter>
            <Popover>
              <PopoverTrigger asChild>
                <Button variant="ghost">Rules</Button>
              </PopoverTrigger>
              <PopoverContent align="start">
                <Input aria-label="Rule" placeholder="Letters and hyphens" />
              </PopoverContent>
            </Popover>
            <Button variant="outline" onClick={close}>
              Cancel
            </Button>
            <Button onClick={close}>Rename</Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
      <ResponsiveDialog open={open === 'responsive'} onOpenChange={close}>
        <ResponsiveDialogContent>
          <ResponsiveDialogHeader onClose={close}>
            <ResponsiveDialogTitle>New loop</ResponsiveDialogTitle>
          </ResponsiveDialogHeader>
          <ResponsiveDialogBody>
            <Fields />
          </ResponsiveDialogBody>
          <ResponsiveDialogFooter>
            <Button variant="outline" onClick={close}>
              Cancel
            </Button>
            <Button onClick={close}>Create</Button>
          </ResponsiveDialogFooter>
        </ResponsiveDialogContent>
      </ResponsiveDialog>
      {open === 'secret' && (
        <NewSecretDialog
          title="Registration token"
          description="It shows this once."
          secret="crt_oHGBVtRyVqbmHINhx675"
          doneText="Done"
          onClose={close}
        />
      )}
      <ConfirmDialog
        open={confirmVariant !== undefined}
        variant={confirmVariant}
        title="Stop the runner?"
        description="Three pods run on it. They stop as well."
        confirmText="Stop runner"
        onConfirm={() => new Promise((resolve) => setTimeout(resolve, 800))}
        onOpenChange={close}
      />
      <ConfirmDialog {...dialogProps} />
    </Group>
  );
}

/**
 * The main element is what scrolls, through h-full and overflow-auto, so its parent needs a
 * definite height; otherwise it grows with its content. In the first grid the fields keep a width
 * of 20rem and the controls take the rest.
 */
export function KitPage() {
  // The class relative makes this element the reference for absolutely positioned content that has
  // no nearer one, so such content scrolls along with the page. The retry handlers are empty, so a
  // click on them leaves the samples as they are.
  return (
    <main className="relative h-full overflow-auto bg-chrome p-2">
      <div className="flex flex-col gap-8 rounded-md border bg-background p-6">
        <header className="flex items-center gap-3">
          <Logo className="size-8" />
          <h1 className="font-semibold text-lg">Corvantile UI kit</h1>
          <div className="ml-auto">
            <ThemePicker />
          </div>
        </header>
        <div className="grid grid-cols-[1fr_20rem] gap-8">
          <Controls />
          <Fields />
        </div>
        <Overlays />
        <SmallPartSamples />
        <StateSamples />
        <PagePartSamples />
        <Choices />
        <Graphs />
        <Lists />
        <DetailSamples />
        <div className="grid grid-cols-3 gap-4">
          <EmptyState
            className="rounded-md border"
            size="compact"
            icon={<Repeat strokeWidth={1.5} />}
            title="No loops yet"
            description="A loop runs an agent on a schedule."
            actions={<Button size="sm">Create loop</Button>}
          />
          <ErrorState
            className="rounded-md border"
            size="compact"
            title="The repositories could not be loaded"
            description="The service did not answer in time."
            onRetry={() => {}}
          />
          <SkeletonRows className="rounded-md border p-2" withIcon />
          <NotLoaded onRetry={() => {}} />
        </div>
        <div className="grid grid-cols-2 gap-8">
          <Markdown content={SAMPLE_TEXT} />
          <Markdown content={SAMPLE_TEXT} compact highlightMentions />
        </div>
        <EditorSample />
        <EmptyState
          size="full"
          icon={<GitBranch strokeWidth={1.5} />}
          title="No repositories"
          description="Import a repository so that agents can work in it."
          actions={<Button>Import repository</Button>}
        />
      </div>
    </main>
  );
}
