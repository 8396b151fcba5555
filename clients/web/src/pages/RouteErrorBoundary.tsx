// The error page for routes that failed, and for locations without a page.
import { TriangleAlert } from 'lucide-react';
import { isRouteErrorResponse, useRouteError } from 'react-router';
import { Button } from '@/components/ui/Button.tsx';
import { buttonLook } from '@/components/ui/button-look.ts';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { Link } from '@/lib/navigation/Link.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';

/** The texts for an error. It is undefined for a location without a page. */
function describeRouteError(error: unknown, t: Translator): { title: string; message: string } {
  // Holds for responses thrown by loaders and for the router's own 404. With status 404 and the
  // status text "Not Found" the title is "404 Not Found"; an empty status text is replaced by the
  // translated one.
  if (isRouteErrorResponse(error)) {
    // The data can have any shape or be absent, so `message` is used only if it is a string with
    // content.
    const told: unknown = error.data?.message;
    return {
      title: `${error.status} ${error.statusText || t('errors.notFound')}`,
      message: typeof told === 'string' && told ? told : error.statusText,
    };
  }
  // Null and undefined become an empty message, not the words "null" or "undefined", and the page
  // then leaves the paragraph out.
  const message = error instanceof Error ? error.message : String(error ?? '');
  return { title: t('errors.unexpected'), message };
}

/**
 * Takes the error from the router, has it turned into texts and offers three ways on: back in the
 * history, a reload of the same address, or the start page.
 */
export function RouteErrorBoundary() {
  const t = useTranslations();
  const router = useRouter();
  const { title, message } = describeRouteError(useRouteError(), t);
  return (
    <main role="alert" className="grid h-full place-items-center overflow-auto bg-chrome p-4">
      <div className="flex w-full max-w-md flex-col items-center gap-2 rounded-md border bg-background p-6 text-center">
        <TriangleAlert className="mb-2 size-8 text-destructive" strokeWidth={1.5} />
        <h1 className="font-semibold text-lg">{title}</h1>
        {message && <p className="break-words text-muted-foreground">{message}</p>}
        <div className="mt-4 flex gap-2">
          <Button type="button" size="sm" variant="outline" onClick={router.back}>
            {t('errors.goBack')}
          </Button>
          <Button type="button" size="sm" variant="outline" onClick={() => window.location.reload()}>
            {t('errors.reload')}
          </Button>
          <Link href="/" className={buttonLook({ size: 'sm' })}>
            {t('errors.home')}
          </Link>
        </div>
      </div>
    </main>
  );
}
