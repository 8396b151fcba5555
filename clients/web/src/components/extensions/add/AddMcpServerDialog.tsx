// Installs an MCP server in a repository: from a template of the market, or one described by hand.
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useDiscardQuestion } from '@/components/ui/use-discard-question.tsx';
import { useInterruptedForm } from '@/lib/drafts/interrupted-form.ts';
import type { ExtensionScope } from '@/lib/extensions/extension-call.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { CustomTab } from './CustomTab.tsx';
import { type CustomServerForm, EMPTY_SERVER } from './custom-server.ts';
import { loadServers, type TemplateForm, TemplateTab } from './TemplateTab.tsx';
import { useInstall } from './use-install.ts';
import { useMarket } from './use-market.ts';

export interface AddMcpServerDialogProps {
  repositoryId: number;
  scope: ExtensionScope;
  onClose: () => void;
  onInstalled: () => void;
}

interface NewServerForm {
  tab: string;
  template?: TemplateForm;
  custom: CustomServerForm;
}

const EMPTY: NewServerForm = { tab: 'market', custom: EMPTY_SERVER };

/** Exists while it is open: every opening starts afresh. */
export function AddMcpServerDialog({ repositoryId, scope, onClose, onInstalled }: AddMcpServerDialogProps) {
  const t = useTranslations();
  const [form, forget, setForm] = useInterruptedForm(`mcp-server ${repositoryId} ${scope}`, () => EMPTY);
  const change = (fields: Partial<NewServerForm>) => setForm((current) => ({ ...current, ...fields }));
  const installed = () => {
    forget();
    onInstalled();
  };
  const install = useInstall({ t, onInstalled: installed, onClose });
  // Kept here, so that going from tab to tab loses nothing.
  const market = useMarket(t, loadServers);
  const { question, onEscapeKeyDown, ...asking } = useDiscardQuestion(onClose);
  const target = { install, repositoryId, scope };
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        title={t('extensions.addMcpServer')}
        className="max-w-2xl"
        onEscapeKeyDown={onEscapeKeyDown}
      >
        <DialogBody className="flex flex-col gap-3">
          <Notice>{install.failure}</Notice>
          <Tabs
            value={form.tab}
            onValueChange={(tab) => {
              change({ tab });
              install.forgetFailure();
            }}
          >
            <TabsList>
              <TabsTrigger value="market">{t('extensions.marketTemplates')}</TabsTrigger>
              <TabsTrigger value="custom">{t('extensions.custom')}</TabsTrigger>
            </TabsList>
            {/* A search among the templates is no loss. */}
            <TabsContent value="market" className="mt-3" {...(form.template && asking)}>
              <TemplateTab
                {...target}
                market={market}
                form={form.template}
                onChange={(template) => change({ template })}
              />
            </TabsContent>
            <TabsContent value="custom" className="mt-3" {...asking}>
              <CustomTab {...target} form={form.custom} onChange={(custom) => change({ custom })} />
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
