// Describes an MCP server that the market doesn't have.
import { type FormEvent, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import type { ExtensionScope } from '@/lib/extensions/extension-scope.ts';
import { installCustomMcpServer } from '@/lib/extensions/repository-mcp-client.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { EnvVarsEditor } from '../EnvVarsEditor.tsx';
import { type CustomServerForm, serverToInstall, TRANSPORTS } from './custom-server.ts';
import type { Install } from './use-install-form.ts';

export interface McpTargetProps {
  install: Install;
  installing: boolean;
  repositoryId: number;
  scope: ExtensionScope;
}

type TextField = 'name' | 'slug' | 'command' | 'args' | 'httpUrl';

export interface CustomTabProps extends McpTargetProps {
  form: CustomServerForm;
  onChange: (form: CustomServerForm) => void;
}

export function CustomTab(props: CustomTabProps) {
  const { install, installing, repositoryId, scope, form, onChange } = props;
  const t = useTranslations('extensions');
  const ids = useId();
  const change = (fields: Partial<CustomServerForm>) => onChange({ ...form, ...fields });
  const isNamed = form.name.trim() !== '' && form.slug.trim() !== '';

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!isNamed) return;
    install((org) => installCustomMcpServer(org, repositoryId, serverToInstall(form, scope)));
  };
  const field = (
    name: TextField,
    label: string,
    placeholder: string,
    options?: { required?: true; hint?: string },
  ) => (
    <FormField label={label} htmlFor={`${ids}-${name}`} {...options}>
      <Input
        id={`${ids}-${name}`}
        autoFocus={name === 'name'}
        value={form[name]}
        placeholder={placeholder}
        onChange={(event) => change({ [name]: event.target.value })}
      />
    </FormField>
  );

  return (
    <form noValidate className="flex flex-col gap-4" onSubmit={submit}>
      <div className="grid grid-cols-2 gap-4">
        {field('name', t('serverName'), t('serverNamePlaceholder'), { required: true })}
        {field('slug', t('slug'), t('slugPlaceholder'), { required: true })}
      </div>
      <div className="flex flex-col items-start gap-2">
        <Label>{t('transportType')}</Label>
        <SegmentedControl
          label={t('transportType')}
          value={form.transport}
          onValueChange={(transport) => change({ transport })}
          options={TRANSPORTS.map((value) => ({ value, label: value }))}
        />
      </div>
      {form.transport === 'stdio' ? (
        <>
          {field('command', t('command'), 'npx')}
          {field('args', t('args'), '-y @mcp/filesystem /workspace', { hint: t('argsHint') })}
        </>
      ) : (
        field('httpUrl', t('httpUrl'), 'http://localhost:3001/mcp')
      )}
      <div className="flex flex-col gap-2">
        <h3 className="font-medium">{t('envVars')}</h3>
        <EnvVarsEditor rows={form.envVars} onChange={(envVars) => change({ envVars })} />
      </div>
      <Button type="submit" loading={installing} disabled={!isNamed}>
        {t(installing ? 'installing' : 'install')}
      </Button>
    </form>
  );
}
