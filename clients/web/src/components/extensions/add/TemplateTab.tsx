// The market's templates of MCP servers, and the variables that the chosen one asks for.
import { ExternalLink } from 'lucide-react';
import { type FormEvent, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { SecretInput } from '@/components/ui/SecretInput.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { WebLink } from '@/components/ui/WebLink.tsx';
import type { MarketMcpServer } from '@/lib/extensions/market-client.ts';
import { type EnvVars, installMcpFromMarket } from '@/lib/extensions/repository-mcp-client.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { webAddress } from '@/lib/window/outside-address.ts';
import { isComplete, templateVariables } from '../env-var-rows.ts';
import { transportLabel } from '../extension-texts.ts';
import type { McpTargetProps } from './CustomTab.tsx';
import { MarketBrowser } from './MarketBrowser.tsx';
import type { Market } from './use-market.ts';

/** The chosen template, and what was typed for its variables. */
export interface TemplateForm {
  template: MarketMcpServer;
  values: EnvVars;
}

export interface TemplateTabProps extends McpTargetProps {
  market: Market<MarketMcpServer>;
  form: TemplateForm | undefined;
  onChange: (form: TemplateForm | undefined) => void;
}

export function TemplateTab({ market, form, onChange, ...target }: TemplateTabProps) {
  const t = useTranslations('extensions');
  if (form) return <TemplateConfigForm {...target} form={form} onChange={onChange} />;
  return (
    <MarketBrowser
      market={market}
      searchLabel={t('searchMcpServers')}
      emptyMessage={t('noMarketMcpServers')}
      renderItem={(server) => (
        <li key={server.id} className="relative flex items-center gap-3 px-3 py-2 hover:bg-accent">
          <div className="min-w-0 flex-1">
            <TemplateName server={server} />
            {server.description && (
              <p className="line-clamp-2 text-muted-foreground text-xs">{server.description}</p>
            )}
          </div>
          <Button
            size="sm"
            variant="outline"
            aria-label={`${t('select')}: ${server.name}`}
            onClick={() => onChange({ template: server, values: {} })}
            // The button covers the whole row; its focus ring stays its own.
            className="static after:absolute after:inset-0"
          >
            {t('select')}
          </Button>
        </li>
      )}
    />
  );
}

function TemplateName({ server }: { server: MarketMcpServer }) {
  const t = useTranslations('extensions');
  return (
    <div className="flex items-center gap-2">
      <span className="min-w-0 truncate font-medium">{server.name}</span>
      <StateTag>{transportLabel(server.transport_type)}</StateTag>
      {server.category && <StateTag>{server.category}</StateTag>}
      {webAddress(server.repository_url) && (
        <WebLink
          address={server.repository_url}
          title={t('viewSource')}
          className="relative z-10 rounded-sm text-muted-foreground hover:text-foreground"
        >
          <ExternalLink className="size-3.5" />
          <span className="sr-only">{t('viewSource')}</span>
        </WebLink>
      )}
    </div>
  );
}

interface TemplateConfigFormProps extends McpTargetProps, Pick<TemplateTabProps, 'onChange'> {
  form: TemplateForm;
}

function TemplateConfigForm(props: TemplateConfigFormProps) {
  const { install, installing, repositoryId, scope, form, onChange } = props;
  const t = useTranslations('extensions');
  const ids = useId();
  const { template, values } = form;
  const schema = template.env_var_schema;
  const canInstall = isComplete(schema, values);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!canInstall) return;
    const server = { marketItemId: template.id, envVars: templateVariables(schema, values), scope };
    install((org) => installMcpFromMarket(org, repositoryId, server));
  };
  return (
    <form noValidate className="flex flex-col gap-4" onSubmit={submit}>
      <div>
        <div className="flex items-center justify-between gap-3">
          <TemplateName server={template} />
          <Button type="button" variant="ghost" size="sm" onClick={() => onChange(undefined)}>
            {t('changeTemplate')}
          </Button>
        </div>
        {template.description && <p className="text-muted-foreground">{template.description}</p>}
      </div>
      {schema.length > 0 && <h3 className="font-medium">{t('envVars')}</h3>}
      {schema.map(({ name, label, required, sensitive, placeholder }, index) => {
        const Field = sensitive ? SecretInput : Input;
        return (
          <FormField key={name} label={label || name} htmlFor={`${ids}-${name}`} required={required}>
            <Field
              id={`${ids}-${name}`}
              autoFocus={index === 0}
              aria-required={required}
              value={values[name] ?? ''}
              placeholder={placeholder ?? name}
              onChange={(event) => onChange({ template, values: { ...values, [name]: event.target.value } })}
            />
          </FormField>
        );
      })}
      <Button type="submit" autoFocus={schema.length === 0} loading={installing} disabled={!canInstall}>
        {t(installing ? 'installing' : 'install')}
      </Button>
    </form>
  );
}
