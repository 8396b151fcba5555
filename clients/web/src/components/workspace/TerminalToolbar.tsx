// A panel with the keys that a phone's keyboard lacks, below the active pane's terminal: what they do stays in view.
import {
  ArrowDown,
  ArrowDownToLine,
  ArrowLeft,
  ArrowRight,
  ArrowUp,
  CornerDownLeft,
  Keyboard,
  X,
} from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { keepFocus } from '@/components/ui/keep-focus.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useTerminalInput } from '@/lib/terminal/use-terminal-input.ts';
import { KEYS, type Modifiers, withModifiers } from './terminal-keys.ts';

/**
 * Sends keys to the active pod's terminal from buttons on the screen. The panel keeps two states:
 * whether it is open, and which modifiers are held for the next key. A key press goes through one
 * function that sends the key and then releases the modifiers; only Tab and the symbols are
 * combined with them first. While the panel is open, listeners on the document close it on a press
 * elsewhere.
 */
const SYMBOLS = ['|', '/', '-', '~'];
/**
 * The state at the start, and the one that each sent key returns to.
 */
const NO_MODIFIERS: Modifiers = { ctrl: false, alt: false };
/** The press that opens the panel ends after it is open; it must not close it again. */
const OUTSIDE_PRESS_DELAY_MS = 100;

/** All keys of a row stay in reach on the smallest phone. */
const KEY = 'focus-ring h-9 min-w-0 shrink basis-9 rounded-md border font-mono';

/**
 * A button with an icon still needs a label or a title, as that gives its accessible name.
 */
interface KeyButtonProps {
  label?: string;
  icon?: ReactNode;
  onClick: () => void;
  variant?: 'default' | 'destructive';
  title?: string;
  small?: boolean;
}

/**
 * The icon replaces the label on the button, and the title replaces it as the accessible name: the
 * key that shows "^C" is announced as "Ctrl+C".
 */
function KeyButton({ label, icon, onClick, variant = 'default', title, small = false }: KeyButtonProps) {
  return (
    <button
      type="button"
      title={title}
      aria-label={title ?? label}
      onClick={onClick}
      className={cn(
        KEY,
        'flex items-center justify-center bg-background active:bg-accent [&_svg]:size-4 [&_svg]:shrink-0',
        small ? 'text-[10px]' : 'text-xs max-sm:text-[11px]',
        variant === 'destructive' && 'text-destructive',
      )}
    >
      {icon ?? label}
    </button>
  );
}

/**
 * Holds no state itself; the toolbar passes in whether the modifier is on, and aria-pressed tells
 * assistive technology the same as the colour.
 */
function ModifierKey({ label, active, onClick }: { label: string; active: boolean; onClick: () => void }) {
  return (
    <button
      type="button"
      aria-pressed={active}
      onClick={onClick}
      className={cn(
        KEY,
        'basis-11 text-xs max-sm:text-[10px]',
        active ? 'border-transparent bg-primary text-primary-foreground' : 'bg-background',
      )}
    >
      {label}
    </button>
  );
}

const Divider = () => <span className="mx-0.5 h-5 w-px shrink-0 bg-border" />;
/**
 * Takes up the free width of a row and so pushes the keys after it to the end.
 */
const Space = () => <span className="flex-1" />;

export function TerminalToolbar({ className }: { className?: string }) {
  const t = useTranslations();
  const { activePodKey, send, scrollToBottom } = useTerminalInput();
  const [isOpen, setOpen] = useState(false);
  const [modifiers, setModifiers] = useState(NO_MODIFIERS);

  // Listens only while the panel is open.
  useEffect(() => {
    if (!isOpen) return;
    const closeFromOutside = ({ target }: Event) => {
      // The attribute on the panel's root marks what counts as inside. A target that isn't an
      // element counts as outside.
      if (!(target instanceof Element && target.closest('[data-terminal-toolbar]'))) setOpen(false);
    };
    const timer = setTimeout(() => {
      document.addEventListener('click', closeFromOutside);
      document.addEventListener('touchend', closeFromOutside);
    }, OUTSIDE_PRESS_DELAY_MS);
    return () => {
      // If the panel closes within the delay, the listeners aren't there yet. Without this line
      // the timer would add them after the cleanup, and nothing would remove them.
      clearTimeout(timer);
      document.removeEventListener('click', closeFromOutside);
      document.removeEventListener('touchend', closeFromOutside);
    };
  }, [isOpen]);

  // Comes after the hooks, which must run in the same order on each render. The toolbar stays
  // mounted while it shows nothing, so it is open again if it was open before.
  if (!activePodKey) return null;

  // Makes the handler for a key. A modifier lasts for one key: with CTRL on, pressing an arrow
  // sends the plain arrow and still releases CTRL.
  const press = (key: string) => () => {
    send(key);
    setModifiers(NO_MODIFIERS);
  };
  // The combination is worked out while rendering, not at the press. That is sound because
  // switching a modifier renders again and gives the keys new handlers.
  const pressModified = (key: string) => press(withModifiers(key, modifiers));
  // Switches one modifier and leaves the other, so both can be on for the same key.
  const toggle = (modifier: keyof Modifiers) => () =>
    setModifiers({ ...modifiers, [modifier]: !modifiers[modifier] });

  // Closing the panel doesn't touch the modifiers: one that was on is still on when it opens
  // again.
  if (!isOpen) {
    return (
      <button
        type="button"
        aria-label={t('terminalToolbar.open')}
        onClick={() => setOpen(true)}
        className={cn(
          'focus-ring absolute right-3 bottom-3 z-20 flex size-11 items-center justify-center rounded-full border bg-popover shadow-popover',
          className,
        )}
      >
        <Keyboard className="size-5" />
      </button>
    );
  }
  // The data attribute on this element is the one that the outside check looks for; without it a
  // press on any of the panel's own keys would close the panel.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps a press on a key from taking the focus
    <div
      data-terminal-toolbar
      onMouseDown={keepFocus}
      className={cn(
        'flex shrink-0 flex-col gap-1 border-t bg-muted p-1.5 pb-[max(6px,env(safe-area-inset-bottom))]',
        className,
      )}
    >
      <div className="flex items-center gap-0.5 sm:gap-1">
        <KeyButton label="ESC" onClick={press(KEYS.ESCAPE)} />
        <KeyButton label="^C" title="Ctrl+C" variant="destructive" onClick={press(KEYS.CTRL_C)} />
        <KeyButton label="^D" title="Ctrl+D" onClick={press(KEYS.CTRL_D)} />
        <KeyButton label="^Z" title="Ctrl+Z" onClick={press(KEYS.CTRL_Z)} />
        <Divider />
        <KeyButton label="HOME" small onClick={press(KEYS.HOME)} />
        <KeyButton label="Up" icon={<ArrowUp />} onClick={press(KEYS.UP)} />
        <KeyButton label="END" small onClick={press(KEYS.END)} />
        <KeyButton label="PGUP" small onClick={press(KEYS.PAGE_UP)} />
        <KeyButton
          title={t('terminalToolbar.scrollToBottom')}
          icon={<ArrowDownToLine />}
          onClick={scrollToBottom}
        />
        <Space />
        <KeyButton label={t('terminalToolbar.close')} icon={<X />} onClick={() => setOpen(false)} />
      </div>
      <div className="flex items-center gap-0.5 sm:gap-1">
        <KeyButton label="TAB" onClick={pressModified(KEYS.TAB)} />
        <ModifierKey label="CTRL" active={modifiers.ctrl} onClick={toggle('ctrl')} />
        <ModifierKey label="ALT" active={modifiers.alt} onClick={toggle('alt')} />
        <Divider />
        <KeyButton label="Left" icon={<ArrowLeft />} onClick={press(KEYS.LEFT)} />
        <KeyButton label="Down" icon={<ArrowDown />} onClick={press(KEYS.DOWN)} />
        <KeyButton label="Right" icon={<ArrowRight />} onClick={press(KEYS.RIGHT)} />
        <KeyButton label="PGDN" small onClick={press(KEYS.PAGE_DOWN)} />
        <Space />
        {(modifiers.ctrl || modifiers.alt) && (
          <span className="font-mono text-primary text-xs">
            {modifiers.ctrl && '^'}
            {modifiers.alt && '⌥'}
          </span>
        )}
        {SYMBOLS.map((symbol) => (
          <KeyButton key={symbol} label={symbol} onClick={pressModified(symbol)} />
        ))}
        <KeyButton title="Enter" icon={<CornerDownLeft />} onClick={press(KEYS.ENTER)} />
      </div>
    </div>
  );
}
