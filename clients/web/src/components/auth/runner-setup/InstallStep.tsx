// Step 2: the commands that install the runner on a machine, register and start it.
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { runnerCommands } from '@/lib/runners/runner-commands.ts';
import { useServerUrl } from '@/lib/session/server-url.ts';
import { CommandBox } from './CommandBox.tsx';
import { SetupStep } from './SetupStep.tsx';

/** Until there is a token, the command contains a placeholder. */
export function InstallStep({ token = '<your-token>' }: { token?: string }) {
  // The keys below are looked up under this prefix. The two system captions are fixed text, and
  // the leading `#` makes each caption read like a comment in a shell.
  const t = useTranslations('auth.onboarding.localRunner');
  // Built anew at each render, so a token that arrives later replaces the placeholder in the
  // commands. The default applies only to `undefined`; an empty string would be used as it is.
  const commands = runnerCommands(useServerUrl(), token);
  // The install commands stand above the tabs because they are needed either way; the tabs then
  // offer two ways to register and start, with the token first.
  return (
    <SetupStep num={2} title={t('step2Title')}>
      <div className="flex flex-col gap-2">
        <CommandBox caption="# macOS / Linux" command={commands.installOnUnix} />
        <CommandBox caption="# Windows (PowerShell)" command={commands.installOnWindows} />
      </div>
      <Tabs defaultValue="token" className="mt-4">
        <TabsList className="w-full">
          <TabsTrigger value="token">{t('methodToken')}</TabsTrigger>
          <TabsTrigger value="login">{t('methodLogin')}</TabsTrigger>
        </TabsList>
        <TabsContent value="token">
          <CommandBox caption={`# ${t('startRunnerComment')}`} command={commands.registerAndRun} />
        </TabsContent>
        <TabsContent value="login">
          <CommandBox caption={`# ${t('loginRunnerComment')}`} command={commands.signInAndRun} />
        </TabsContent>
      </Tabs>
    </SetupStep>
  );
}
