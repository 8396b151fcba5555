// Installs an MCP server in a repository: from a template of the market, or one described by hand.
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useDiscardQuestion } from '@/components/ui/use-discard-question.tsx';
import type { ExtensionScope } from '@/lib/extensions/extension-scope.ts';
import { listMarketMcpServers } from '@/lib/extensions/market-client.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { CustomTab } from './CustomTab.tsx';
import { type CustomServerForm, EMPTY_SERVER } from './custom-server.ts';
import { type TemplateForm, TemplateTab } from './TemplateTab.tsx';
import { useInstallForm } from './use-install-form.ts';
import { useMarket } from './use-market.ts';

export interface AddMcpServerDialogProps {
  repositoryId: number;
  scope: ExtensionScope;
  onClose: () => void;
  onInstalled: () => void;
}

/**
 * The input of both tabs in one form, so that changing tabs loses neither. The template is
 * undefined until one has been chosen.
 */
interface NewServerForm {
  /**
   * Must equal the value of one of the triggers below, "market" or "custom"; with any other no tab
   * would be open.
   */
  tab: string;
  template?: TemplateForm;
  custom: CustomServerForm;
}

/** A search finds the others. */
const SHOWN = 100;
/**
 * The offset stays at zero, so this loads only the first matches. Of 250 matches the last 150 are
 * not shown until a narrower search brings them up. Being outside the component, the function is
 * the same one at every rendering.
 */
const loadServers = (orgSlug: string, query: string | undefined) =>
  listMarketMcpServers(orgSlug, { query, limit: SHOWN, offset: 0 });

/**
 * Shared by every opening, so its objects must be replaced on a change and never altered in place.
 */
const EMPTY: NewServerForm = { tab: 'market', custom: EMPTY_SERVER };

/** Exists while it is open: every opening starts afresh. */
export function AddMcpServerDialog({ repositoryId, scope, onClose, onInstalled }: AddMcpServerDialogProps) {
  const t = useTranslations();
  const form = useInstallForm({
    name: `mcp-server ${repositoryId} ${scope}`,
    initial: EMPTY,
    onInstalled,
    onClose,
  });
  const { values, change } = form;
  // Kept here, so that it survives a change of tabs.
  const market = useMarket(t, loadServers);
  // The handlers are split. The one for the Escape key goes on the dialog as a whole, the others
  // on the single tabs. In the market they are added only with a chosen template: without one the
  // spread adds nothing.
  const { question, onEscapeKeyDown, ...asking } = useDiscardQuestion(onClose);
  // What both tabs need for installing. They share one saving state, so a running installation
  // shows in either of them.
  const target = { install: form.install, installing: form.saving, repositoryId, scope };
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        title={t('extensions.addMcpServer')}
        className="max-w-2xl"
        onEscapeKeyDown={onEscapeKeyDown}
      >
        <DialogBody className="flex flex-col gap-3">
          <Notice>{form.reason || form.failure}</Notice>
          <Tabs
            value={values.tab}
            onValueChange={(tab) => {
              // Only the tab is named here; the template and the custom input are kept.
              change({ tab });
              // The notice stands above both tabs, so a failure from the one just left would seem
              // to belong to the one now open.
              form.setFailure(undefined);
            }}
          >
            <TabsList>
              <TabsTrigger value="market">{t('extensions.marketTemplates')}</TabsTrigger>
              <TabsTrigger value="custom">{t('extensions.custom')}</TabsTrigger>
            </TabsList>
            {/* Closing asks only once a template is chosen: a search alone is quickly typed again. */}
            <TabsContent value="market" className="mt-3" {...(values.template && asking)}>
              <TemplateTab
                {...target}
                market={market}
                form={values.template}
                onChange={(template) => change({ template })}
              />
            </TabsContent>
            <TabsContent value="custom" className="mt-3" {...asking}>
              <CustomTab {...target} form={values.custom} onChange={(custom) => change({ custom })} />
            </TabsContent>
          </Tabs>
        </DialogBody>
        <DialogFooter>
          <Button type="button" variant="outline" onClick={onClose}>
            {t('common.cancel')}
          </Button>
        </DialogFooter>
      </DialogContent>
      {question}
    </Dialog>
  );
}
