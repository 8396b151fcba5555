// Installs an MCP server in a repository: from a template of the market, or one described by hand.
import { useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useDiscardQuestion } from '@/components/ui/use-discard-question.tsx';
import type { ExtensionScope } from '@/lib/extensions/extension-call.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { CustomTab } from './CustomTab.tsx';
import { EMPTY_SERVER } from './custom-server.ts';
import { loadServers, type TemplateForm, TemplateTab } from './TemplateTab.tsx';
import { useInstall } from './use-install.ts';
import { useMarket } from './use-market.ts';

export interface AddMcpServerDialogProps {
  repositoryId: number;
  scope: ExtensionScope;
  onClose: () => void;
  onInstalled: () => void;
}

/** Exists while it is open: every opening starts afresh. */
export function AddMcpServerDialog({ repositoryId, scope, onClose, onInstalled }: AddMcpServerDialogProps) {
  const t = useTranslations();
  const install = useInstall({ t, onInstalled, onClose });
  // Kept here, so that going from tab to tab loses nothing.
  const market = useMarket(t, loadServers);
  const [templateForm, setTemplateForm] = useState<TemplateForm>();
  const [customForm, setCustomForm] = useState(EMPTY_SERVER);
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
          <Tabs defaultValue="market" onValueChange={install.forgetFailure}>
            <TabsList>
              <TabsTrigger value="market">{t('extensions.marketTemplates')}</TabsTrigger>
              <TabsTrigger value="custom">{t('extensions.custom')}</TabsTrigger>
            </TabsList>
            {/* A search among the templates is no loss. */}
            <TabsContent value="market" className="mt-3" {...(templateForm && asking)}>
              <TemplateTab {...target} market={market} form={templateForm} onChange={setTemplateForm} />
            </TabsContent>
            <TabsContent value="custom" className="mt-3" {...asking}>
              <CustomTab {...target} form={customForm} onChange={setCustomForm} />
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
