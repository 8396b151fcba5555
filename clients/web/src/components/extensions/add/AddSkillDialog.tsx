// Installs a skill in a repository: from the market, from another repository, or from a package on this machine.

import { Upload } from 'lucide-react';
import { type FormEvent, useId, useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useInterruptedForm } from '@/lib/drafts/interrupted-form.ts';
import type { ExtensionScope } from '@/lib/extensions/extension-call.ts';
import { listMarketSkills, type MarketSkill } from '@/lib/extensions/market-client.ts';
import { installSkillFromGitHub, installSkillFromMarket } from '@/lib/extensions/repository-skill-client.ts';
import { extensionApi } from '@/lib/extensions/skill-upload.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { MarketBrowser } from './MarketBrowser.tsx';
import { type Install, useInstall } from './use-install.ts';
import { type Market, useMarket } from './use-market.ts';

export interface AddSkillDialogProps {
  repositoryId: number;
  scope: ExtensionScope;
  /** Of both scopes. */
  installedSlugs: ReadonlySet<string>;
  onClose: () => void;
  onInstalled: () => void;
}

const loadSkills = (orgSlug: string, query: string | undefined) => listMarketSkills(orgSlug, { query });

const EMPTY = { tab: 'market', address: { url: '', branch: '', path: '' } };

/** Exists while it is open: every opening starts afresh. */
export function AddSkillDialog(props: AddSkillDialogProps) {
  const { repositoryId, scope, installedSlugs, onClose, onInstalled } = props;
  const t = useTranslations();
  const [form, forget, setForm] = useInterruptedForm(`skill ${repositoryId} ${scope}`, () => EMPTY);
  const installed = () => {
    forget();
    onInstalled();
  };
  const install = useInstall({ t, onInstalled: installed, onClose });
  // Kept here, so that going from tab to tab loses nothing.
  const market = useMarket(t, loadSkills);
  const target = { install, repositoryId, scope };
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent title={t('extensions.addSkill')} className="max-w-2xl">
        <DialogBody className="flex flex-col gap-3">
          <Notice>{install.failure}</Notice>
          <Tabs
            value={form.tab}
            onValueChange={(tab) => {
              setForm({ ...form, tab });
              install.forgetFailure();
            }}
          >
            <TabsList>
              <TabsTrigger value="market">{t('extensions.marketplace')}</TabsTrigger>
              <TabsTrigger value="github">{t('extensions.githubRepo')}</TabsTrigger>
              <TabsTrigger value="upload">{t('extensions.upload')}</TabsTrigger>
            </TabsList>
            <TabsContent value="market" className="mt-3">
              <FromMarket {...target} market={market} installedSlugs={installedSlugs} />
            </TabsContent>
            <TabsContent value="github" className="mt-3">
              <FromRepository
                {...target}
                address={form.address}
                onChange={(address) => setForm({ ...form, address })}
              />
            </TabsContent>
            <TabsContent value="upload" className="mt-3">
              <FromFile {...target} />
            </TabsContent>
          </Tabs>
        </DialogBody>
        <DialogFooter>
          <Button type="button" variant="outline" onClick={onClose}>
            {t('common.cancel')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

interface Target {
  install: Install;
  repositoryId: number;
  scope: ExtensionScope;
}

interface FromMarketProps extends Target {
  market: Market<MarketSkill>;
  installedSlugs: ReadonlySet<string>;
}

function FromMarket({ install, repositoryId, scope, market, installedSlugs }: FromMarketProps) {
  const t = useTranslations('extensions');
  const [chosenId, setChosenId] = useState<number>();
  const renderSkill = (skill: MarketSkill) => {
    const name = skill.display_name || skill.slug;
    const isInstalled = installedSlugs.has(skill.slug);
    return (
      <li key={skill.id} className="flex items-center gap-3 px-3 py-2">
        <div className="min-w-0 flex-1">
          <p className="flex items-center gap-2">
            <span className="min-w-0 truncate font-medium">{name}</span>
            {skill.category && <StateTag>{skill.category}</StateTag>}
          </p>
          {skill.description && (
            <p className="line-clamp-2 text-muted-foreground text-xs">{skill.description}</p>
          )}
        </div>
        <Button
          size="sm"
          variant="outline"
          aria-label={`${t(isInstalled ? 'alreadyInstalled' : 'install')}: ${name}`}
          loading={install.installing && skill.id === chosenId}
          disabled={isInstalled || install.installing}
          onClick={() => {
            setChosenId(skill.id);
            void install.run((org) =>
              installSkillFromMarket(org, repositoryId, { marketItemId: skill.id, scope }),
            );
          }}
        >
          {t(isInstalled ? 'alreadyInstalled' : 'install')}
        </Button>
      </li>
    );
  };
  return (
    <MarketBrowser
      market={market}
      searchLabel={t('searchSkills')}
      emptyMessage={t('noMarketSkills')}
      renderItem={renderSkill}
    />
  );
}

/** Where another repository holds the skill. */
interface Address {
  url: string;
  branch: string;
  path: string;
}

interface FromRepositoryProps extends Target {
  address: Address;
  onChange: (address: Address) => void;
}

function FromRepository({ install, repositoryId, scope, address, onChange }: FromRepositoryProps) {
  const t = useTranslations('extensions');
  const ids = useId();
  const url = address.url.trim();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!url) return;
    const branch = address.branch.trim() || undefined;
    const path = address.path.trim() || undefined;
    void install.run((org) => installSkillFromGitHub(org, repositoryId, { url, branch, path, scope }));
  };
  const field = (name: keyof Address, label: string, placeholder: string) => (
    <FormField label={label} htmlFor={`${ids}-${name}`}>
      <Input
        id={`${ids}-${name}`}
        autoFocus={name === 'url'}
        value={address[name]}
        placeholder={placeholder}
        onChange={(event) => onChange({ ...address, [name]: event.target.value })}
      />
    </FormField>
  );
  return (
    <form noValidate className="flex flex-col gap-4" onSubmit={submit}>
      {field('url', t('repoUrl'), 'https://github.com/owner/repo')}
      <div className="grid grid-cols-2 gap-4">
        {field('branch', t('branch'), 'main')}
        {field('path', t('path'), '/')}
      </div>
      <Button type="submit" loading={install.installing} disabled={!url}>
        {t(install.installing ? 'installing' : 'install')}
      </Button>
    </form>
  );
}

function FromFile({ install, repositoryId, scope }: Target) {
  const t = useTranslations('extensions');
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <div className="flex flex-col items-center gap-3 rounded-md border border-dashed px-4 py-12">
      <Upload className="size-8 text-muted-foreground" strokeWidth={1.5} />
      <p className="text-muted-foreground">{t('uploadHint')}</p>
      <Button
        type="button"
        variant="outline"
        loading={install.installing}
        onClick={() => chooser.current?.click()}
      >
        {t(install.installing ? 'uploading' : 'selectFile')}
      </Button>
      <input
        ref={chooser}
        type="file"
        hidden
        aria-label={t('selectFile')}
        accept=".tar.gz,.tgz,.zip"
        onChange={({ target }) => {
          const file = target.files?.[0];
          // The same file may be chosen again, once it was put right.
          target.value = '';
          if (file)
            void install.run((org) => extensionApi.installSkillFromUpload(org, repositoryId, file, scope));
        }}
      />
    </div>
  );
}
