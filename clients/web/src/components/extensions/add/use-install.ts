// Installing from a dialog: one at a time. The dialog closes when that has succeeded, and stays with all that was typed
// when it was refused.
import { useState } from 'react';
import { toast } from 'sonner';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';

export interface InstallOptions {
  t: Translator;
  /** What to say, as keys of the catalog. */
  texts?: { done: string; failed: string };
  /** Reads the list again. */
  onInstalled: () => void;
  onClose: () => void;
}

export interface Install {
  installing: boolean;
  /** Why the last one was refused. */
  failure: string | undefined;
  /** For who turns to another way of installing: the reason was not about that one. */
  forgetFailure: () => void;
  /** Does nothing without an organisation. */
  run: (work: (orgSlug: string) => Promise<unknown>) => Promise<void>;
}

const INSTALL_TEXTS = { done: 'extensions.installed', failed: 'extensions.failedToInstall' };

export function useInstall({ t, texts = INSTALL_TEXTS, onInstalled, onClose }: InstallOptions): Install {
  const orgSlug = useCurrentOrg()?.slug;
  const requests = useLatestOnly();
  const [installing, setInstalling] = useState(false);
  const [failure, setFailure] = useState<string>();

  const run = async (work: (orgSlug: string) => Promise<unknown>) => {
    if (!orgSlug || installing) return;
    const turn = requests.start();
    setInstalling(true);
    setFailure(undefined);
    try {
      await work(orgSlug);
      toast.success(t(texts.done));
      onInstalled();
      // Whoever closed the dialog meanwhile may have opened another one.
      if (turn.wanted()) onClose();
    } catch (error) {
      const reason = refusalReason(error, t, t(texts.failed));
      if (turn.wanted()) setFailure(reason);
      else toast.error(reason);
    }
    setInstalling(false);
  };
  return { installing, failure, forgetFailure: () => setFailure(undefined), run };
}
