// Plays a video or a sound. A file on another host is loaded only after a click, since the request tells that host who
// reads the page.

import { Play } from 'lucide-react';
import { useState } from 'react';
import { isStoredFile } from '@/lib/files/upload-image.ts';

export interface MediaPlayerProps {
  kind: 'video' | 'audio';
  url: string;
  label?: string;
  className: string;
}

/** The player replaces the button that was clicked, so it takes the focus. */
const takeFocus = (player: HTMLMediaElement | null) => player?.focus({ preventScroll: true });

export function MediaPlayer({ kind: Player, url, label, className }: MediaPlayerProps) {
  const [askedFor, setAskedFor] = useState<string>();
  if (isStoredFile(url)) {
    return <Player controls preload="metadata" src={url} aria-label={label} className={className} />;
  }
  if (askedFor === url) {
    return <Player ref={takeFocus} controls autoPlay src={url} aria-label={label} className={className} />;
  }
  return (
    <button
      type="button"
      title={url}
      onClick={() => setAskedFor(url)}
      className="focus-ring my-1 flex min-h-10 w-full items-center gap-2 rounded-md border px-3 py-2 text-left hover:bg-accent"
    >
      <Play className="size-4 shrink-0 text-muted-foreground" />
      <span className="min-w-0 truncate">Play from {URL.parse(url)?.host || url}</span>
    </button>
  );
}
