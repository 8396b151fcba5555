// A page of another service in a frame. It can't access the application or navigate its window.

const SANDBOX =
  'allow-scripts allow-same-origin allow-popups allow-popups-to-escape-sandbox allow-presentation';

export interface PlayerFrameProps {
  address: string;
  title: string;
  /** The browser features that the page may use. */
  allow: string;
}

export function PlayerFrame({ address, title, allow }: PlayerFrameProps) {
  return (
    <iframe
      src={address}
      title={title}
      allow={allow}
      allowFullScreen
      loading="lazy"
      sandbox={SANDBOX}
      referrerPolicy="no-referrer-when-downgrade"
      className="my-1 aspect-video w-full rounded-md border bg-muted"
    />
  );
}

export const VIDEO_FEATURES = 'accelerometer; autoplay; encrypted-media; gyroscope; picture-in-picture';
