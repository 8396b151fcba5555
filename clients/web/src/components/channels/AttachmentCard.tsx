// A message's attachment. Images that the service stores are shown, other files by name. A click opens them in the browser.
import { Download, FileText } from 'lucide-react';
import { useState } from 'react';
import { OutsideLink } from '@/components/ui/OutsideLink.tsx';
import { isStoredFile } from '@/lib/files/upload-image.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { outsideAddress } from '@/lib/window/outside-address.ts';
import { fileNameOf, isImageAddress } from './attachment-address.ts';

/**
 * Passes the address through `outsideAddress` and then picks one of three forms: plain text if no
 * web address comes back, a linked picture for a stored image, and a linked file name for the
 * rest. A picture that fails to load sets `imageFailed`, and the next render falls through to the
 * file name, so the attachment can still be opened.
 */
export function AttachmentCard({ url, t }: { url: string; t: Translator }) {
  const [imageFailed, setImageFailed] = useState(false);
  const address = outsideAddress(url);
  // The prefix covers both http and https. An undefined or null address also ends here, and the
  // text is then shown without a link.
  if (!address?.startsWith('http')) return <p className="text-muted-foreground text-xs">{url}</p>;
  if (isImageAddress(address) && isStoredFile(address) && !imageFailed) {
    return (
      <OutsideLink
        href={address}
        aria-label={t('channels.attachment.preview')}
        className="focus-ring my-1 block w-fit rounded-md"
      >
        <img
          src={address}
          alt=""
          referrerPolicy="no-referrer"
          onError={() => setImageFailed(true)}
          className="h-60 w-80 max-w-full rounded-md border bg-muted object-cover"
        />
      </OutsideLink>
    );
  }
  return (
    <OutsideLink
      href={address}
      aria-label={t('channels.attachment.download')}
      title={t('channels.attachment.download')}
      className="focus-ring my-1 flex h-8 w-fit max-w-full items-center gap-2 rounded-md border px-2 hover:bg-accent [&>svg]:size-4 [&>svg]:shrink-0 [&>svg]:text-muted-foreground"
    >
      <FileText />
      <span className="max-w-55 truncate">{fileNameOf(address)}</span>
      <Download />
    </OutsideLink>
  );
}
