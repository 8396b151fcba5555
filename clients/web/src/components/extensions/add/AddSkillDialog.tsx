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
import type { ExtensionScope } from '@/lib/extensions/extension-scope.ts';
import { listMarketSkills, type MarketSkill } from '@/lib/extensions/market-client.ts';
import { installSkillFromGitHub, installSkillFromMarket } from '@/lib/extensions/repository-skill-client.ts';
import { extensionApi } from '@/lib/extensions/skill-upload.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { MarketBrowser } from './MarketBrowser.tsx';
import { type Install, useInstallForm } from './use-install-form.ts';
import { type Market, useMarket } from './use-market.ts';

export interface AddSkillDialogProps {
  repositoryId: number;
  scope: ExtensionScope;
  /** In both scopes. */
  installedSlugs: ReadonlySet<string>;
  onClose: () => void;
  /**
   * Called for an installation from any of the three tabs, since they all go through the same
   * form.
   */
  onInstalled: () => void;
}

/**
 * Outside the component, so that useMarket is given the same function at every rendering. An
 * undefined query stands for no search.
 */
const loadSkills = (orgSlug: string, query: string | undefined) => listMarketSkills(orgSlug, { query });

/**
 * Only the open tab and the typed address are part of the form. The skill picked in the market and
 * the file are used at once and need no place here.
 */
const EMPTY = { tab: 'market', address: { url: '', branch: '', path: '' } };

/** Exists while it is open: every opening starts afresh. */
export function AddSkillDialog(props: AddSkillDialogProps) {
  const { repositoryId, scope, installedSlugs, onClose, onInstalled } = props;
  const t = useTranslations();
  // All three tabs install through this one form, so there is one saving state and one notice for
  // them. The name contains the repository and the scope, which sets the form for the organisation
  // apart from the user's own.
  const form = useInstallForm({
    name: `skill ${repositoryId} ${scope}`,
    initial: EMPTY,
    onInstalled,
    onClose,
  });
  const { values, change } = form;
  // Kept here, so that it survives a change of tabs.
  const market = useMarket(t, loadSkills);
  // Spread into each tab, so that they differ only in where the skill comes from.
  const target = { install: form.install, installing: form.saving, repositoryId, scope };
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent title={t('extensions.addSkill')} className="max-w-2xl">
        <DialogBody className="flex flex-col gap-3">
          <Notice>{form.reason || form.failure}</Notice>
          <Tabs
            value={values.tab}
            onValueChange={(tab) => {
              // Replaces the tab alone; an address already typed is still there on return.
              change({ tab });
              // Otherwise the failure of an attempt in one tab would stay above another that had
              // nothing to do with it.
              form.setFailure(undefined);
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
                address={values.address}
                onChange={(address) => change({ address })}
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
  /**
   * Takes a function that makes the request for a given organisation. A tab supplies only that
   * request, and leaves the state, the failure and the closing to the form.
   */
  install: Install;
  /**
   * True for an installation begun in any of the tabs, not just the one that reads it.
   */
  installing: boolean;
  repositoryId: number;
  scope: ExtensionScope;
}

interface FromMarketProps extends Target {
  market: Market<MarketSkill>;
  installedSlugs: ReadonlySet<string>;
}

/**
 * Lists the skills of the market, each with its own button. While one is being installed all the
 * buttons are disabled, so a second cannot be started beside it.
 */
function FromMarket(props: FromMarketProps) {
  const { install, installing, repositoryId, scope, market, installedSlugs } = props;
  const t = useTranslations('extensions');
  // The form knows that something is being installed, but not which skill. This id picks the one
  // button that shows the progress. It is not cleared afterwards, as it counts only together with
  // installing.
  const [chosenId, setChosenId] = useState<number>();
  const renderSkill = (skill: MarketSkill) => {
    // The slug stands in for a missing display name, and the label of the button uses the same
    // text.
    const name = skill.display_name || skill.slug;
    // Compared by slug, which is what the set holds. A skill installed in the other scope
    // therefore counts as well, and its button stays disabled.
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
          loading={installing && skill.id === chosenId}
          disabled={isInstalled || installing}
          onClick={() => {
            setChosenId(skill.id);
            // The scope travels with the request, and decides whether the skill is for the
            // organisation or for the user alone.
            install((org) => installSkillFromMarket(org, repositoryId, { marketItemId: skill.id, scope }));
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

/** Where in another repository the skill is. */
interface Address {
  /**
   * All three fields hold the text exactly as typed, spaces included. It is trimmed only for
   * sending, so the fields do not change under the user's hands.
   */
  url: string;
  branch: string;
  path: string;
}

interface FromRepositoryProps extends Target {
  address: Address;
  onChange: (address: Address) => void;
}

function FromRepository(props: FromRepositoryProps) {
  const { install, installing, repositoryId, scope, address, onChange } = props;
  const t = useTranslations('extensions');
  // One id for the form, extended by the name of each field, links every label to its input
  // without clashing with other forms on the page.
  const ids = useId();
  // Trimmed once for both uses, so the button and the submission agree on whether there is an
  // address. Three spaces count as none.
  const url = address.url.trim();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Repeats the button's condition, so that a blank address is not sent however the submit event
    // came about.
    if (!url) return;
    // A blank field becomes undefined, as does the path below. The placeholders "main" and "/" are
    // only shown and are not sent in their place: "  dev " is sent as "dev", and an empty field as
    // no branch.
    const branch = address.branch.trim() || undefined;
    const path = address.path.trim() || undefined;
    install((org) => installSkillFromGitHub(org, repositoryId, { url, branch, path, scope }));
  };
  // A plain function that returns elements, not a component. A component defined here would be a
  // new type at every rendering, and its input would be rebuilt and lose the focus with each key
  // press. An edit copies the address and replaces the one field.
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
      <Button type="submit" loading={installing} disabled={!url}>
        {t(installing ? 'installing' : 'install')}
      </Button>
    </form>
  );
}

/**
 * The browser's file input is hidden, and the visible button opens it with a click through the
 * ref. The upload starts as soon as a file is chosen, with no further button to press.
 */
function FromFile({ install, installing, repositoryId, scope }: Target) {
  const t = useTranslations('extensions');
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <div className="flex flex-col items-center gap-3 rounded-md border border-dashed px-4 py-12">
      <Upload className="size-8 text-muted-foreground" strokeWidth={1.5} />
      <p className="text-muted-foreground">{t('uploadHint')}</p>
      <Button type="button" variant="outline" loading={installing} onClick={() => chooser.current?.click()}>
        {t(installing ? 'uploading' : 'selectFile')}
      </Button>
      <input
        ref={chooser}
        type="file"
        hidden
        aria-label={t('selectFile')}
        accept=".tar.gz,.tgz,.zip"
        onChange={({ target }) => {
          // Read before the value is reset, because the reset also empties the list of files. The
          // file object itself remains usable. The list may have no entry, and then nothing is
          // installed.
          const file = target.files?.[0];
          // Otherwise choosing the same file again, after correcting it, would cause no event.
          target.value = '';
          if (file) install((org) => extensionApi.installSkillFromUpload(org, repositoryId, file, scope));
        }}
      />
    </div>
  );
}
