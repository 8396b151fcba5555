// The settings tab of an organisation's extensions: where its skills come from, and which MCP servers there are.
import { OrganizationTab } from '@/components/organization/OrganizationTab.tsx';
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { McpMarketSettings } from './McpMarketSettings.tsx';
import { SkillRegistriesSettings } from './SkillRegistriesSettings.tsx';

/**
 * Hands the page to `OrganizationTab`, together with the translator, rather than rendering it
 * directly. The page itself holds no data: it places two independent panels under tabs, and each
 * of them loads what it shows.
 */
export default function ExtensionsSettingsTab({ t }: { t: Translator }) {
  return <OrganizationTab of={ExtensionsSettings} t={t} />;
}

/**
 * A trigger and its content belong together by their `value`, so the two strings must be changed
 * as a pair. `defaultValue` has to name one of them too, or no panel would be open at first.
 */
function ExtensionsSettings({ t }: { t: Translator }) {
  return (
    <div className="flex flex-col gap-4">
      <PageHeader title={t('extensions.settings.title')} description={t('extensions.settings.description')} />
      <Tabs defaultValue="skill-registries">
        <TabsList>
          <TabsTrigger value="skill-registries">{t('extensions.settings.tabs.skillRegistries')}</TabsTrigger>
          <TabsTrigger value="mcp-market">{t('extensions.settings.tabs.mcpMarket')}</TabsTrigger>
        </TabsList>
        <TabsContent value="skill-registries" className="mt-4">
          <SkillRegistriesSettings t={t} />
        </TabsContent>
        <TabsContent value="mcp-market" className="mt-4">
          <McpMarketSettings t={t} />
        </TabsContent>
      </Tabs>
    </div>
  );
}
