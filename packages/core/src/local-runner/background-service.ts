// The runner as a background service of the signed-in user, who needs no administrator for it: a user unit of systemd,
// an agent of launchd, a task of the Windows scheduler.

import * as fs from 'node:fs/promises';
import * as os from 'node:os';
import * as path from 'node:path';
import { mustRun, runProgram } from './run-program.ts';

export interface BackgroundService {
  /** Makes the service known to the system; it starts with every sign-in from then on. */
  install(program: string): Promise<void>;
  /** Starts it, or starts it anew when it runs: the runner reads its registration only when it starts. */
  start(): Promise<void>;
  stop(): Promise<void>;
  uninstall(): Promise<void>;
  /** A runner that the system starts again and again, because it ends each time, does not run. */
  state(): Promise<'running' | 'stopped' | 'not_installed'>;
}

export function backgroundService(platform = process.platform): BackgroundService {
  if (platform === 'darwin') return launchAgent;
  if (platform === 'win32') return scheduledTask;
  return systemdUnit;
}

/** Coding agents are found through the user's search path, not through that of a service. */
function searchPath(): string {
  return process.env.PATH ?? '';
}

async function writeDefinition(file: string, text: string): Promise<void> {
  await fs.mkdir(path.dirname(file), { recursive: true });
  await fs.writeFile(file, text);
}

async function exists(file: string): Promise<boolean> {
  return fs.access(file).then(
    () => true,
    () => false,
  );
}

const UNIT = 'corvantile-runner.service';
const unitFile = () => path.join(os.homedir(), '.config', 'systemd', 'user', UNIT);

const systemdUnit: BackgroundService = {
  async install(program) {
    // systemd reads "%" and "$" as its own; quoting takes care of the rest.
    const quoted = (text: string) => `"${text.replace(/["\\]/g, '\\$&').replaceAll('%', '%%')}"`;
    await writeDefinition(
      unitFile(),
      `[Unit]
Description=Corvantile runner
After=network-online.target

[Service]
ExecStart=${quoted(program).replaceAll('$', '$$$$')} run
Environment=${quoted(`PATH=${searchPath()}`)}
Restart=always
RestartSec=5

[Install]
WantedBy=default.target
`,
    );
    const { status, complaint } = await runProgram('systemctl', '--user', 'daemon-reload');
    if (status !== 0) {
      // Containers and small systems have no systemd for their users. Without the unit, another try ends here again.
      await fs.rm(unitFile(), { force: true });
      throw new Error(
        `Keep this running in a terminal instead: "${program}" run. There is no systemd for it (${complaint}).`,
      );
    }
    await mustRun('Installing the runner service', 'systemctl', '--user', 'enable', UNIT);
  },
  start: () => mustRun('Starting the runner service', 'systemctl', '--user', 'restart', UNIT),
  stop: () => mustRun('Stopping the runner service', 'systemctl', '--user', 'stop', UNIT),
  async uninstall() {
    await runProgram('systemctl', '--user', 'disable', '--now', UNIT);
    await fs.rm(unitFile(), { force: true });
    await runProgram('systemctl', '--user', 'daemon-reload');
  },
  async state() {
    if (!(await exists(unitFile()))) return 'not_installed';
    const { output } = await runProgram('systemctl', '--user', 'is-active', UNIT);
    return output === 'active' ? 'running' : 'stopped';
  },
};

const AGENT = 'com.corvantile.runner';
const agentFile = () => path.join(os.homedir(), 'Library', 'LaunchAgents', `${AGENT}.plist`);
const agentDomain = () => `gui/${os.userInfo().uid}`;

const launchAgent: BackgroundService = {
  async install(program) {
    const log = escapeXml(path.join(os.homedir(), 'Library', 'Logs', 'corvantile-runner.log'));
    await writeDefinition(
      agentFile(),
      `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>Label</key><string>${AGENT}</string>
  <key>ProgramArguments</key><array><string>${escapeXml(program)}</string><string>run</string></array>
  <key>EnvironmentVariables</key><dict><key>PATH</key><string>${escapeXml(searchPath())}</string></dict>
  <key>RunAtLoad</key><true/>
  <key>KeepAlive</key><true/>
  <key>StandardOutPath</key><string>${log}</string>
  <key>StandardErrorPath</key><string>${log}</string>
</dict>
</plist>
`,
    );
  },
  async start() {
    const loaded = await runProgram('launchctl', 'print', `${agentDomain()}/${AGENT}`);
    const order =
      loaded.status === 0
        ? ['kickstart', '-k', `${agentDomain()}/${AGENT}`]
        : ['bootstrap', agentDomain(), agentFile()];
    await mustRun('Starting the runner service', 'launchctl', ...order);
  },
  stop: () => mustRun('Stopping the runner service', 'launchctl', 'bootout', `${agentDomain()}/${AGENT}`),
  async uninstall() {
    await runProgram('launchctl', 'bootout', `${agentDomain()}/${AGENT}`);
    await fs.rm(agentFile(), { force: true });
  },
  async state() {
    if (!(await exists(agentFile()))) return 'not_installed';
    const { status, output } = await runProgram('launchctl', 'print', `${agentDomain()}/${AGENT}`);
    return status === 0 && /^\s*state = running$/m.test(output) ? 'running' : 'stopped';
  },
};

const TASK = 'Corvantile Runner';

const scheduledTask: BackgroundService = {
  async install(program) {
    const user = escapeXml(`${process.env.USERDOMAIN ?? '.'}\\${os.userInfo().username}`);
    const file = path.join(os.tmpdir(), `corvantile-runner-${process.pid}.xml`);
    // The console host without a window, since the runner is a console program.
    const text = `<?xml version="1.0" encoding="UTF-16"?>
<Task version="1.2" xmlns="http://schemas.microsoft.com/windows/2004/02/mit/task">
  <Triggers><LogonTrigger><UserId>${user}</UserId></LogonTrigger></Triggers>
  <Principals><Principal id="user"><UserId>${user}</UserId><LogonType>InteractiveToken</LogonType><RunLevel>LeastPrivilege</RunLevel></Principal></Principals>
  <Settings>
    <MultipleInstancesPolicy>IgnoreNew</MultipleInstancesPolicy>
    <DisallowStartIfOnBatteries>false</DisallowStartIfOnBatteries>
    <StopIfGoingOnBatteries>false</StopIfGoingOnBatteries>
    <ExecutionTimeLimit>PT0S</ExecutionTimeLimit>
    <RestartOnFailure><Interval>PT1M</Interval><Count>999</Count></RestartOnFailure>
  </Settings>
  <Actions><Exec><Command>conhost.exe</Command><Arguments>--headless "${escapeXml(program)}" run</Arguments></Exec></Actions>
</Task>
`;
    await fs.writeFile(file, `\ufeff${text}`, 'utf16le');
    try {
      await mustRun('Installing the runner service', 'schtasks', '/Create', '/F', '/TN', TASK, '/XML', file);
    } finally {
      await fs.rm(file, { force: true });
    }
  },
  async start() {
    await runProgram('schtasks', '/End', '/TN', TASK);
    await mustRun('Starting the runner service', 'schtasks', '/Run', '/TN', TASK);
  },
  stop: () => mustRun('Stopping the runner service', 'schtasks', '/End', '/TN', TASK),
  async uninstall() {
    await runProgram('schtasks', '/End', '/TN', TASK);
    await mustRun('Removing the runner service', 'schtasks', '/Delete', '/F', '/TN', TASK);
  },
  async state() {
    // The texts of schtasks are translated; the scheduler's numbers are not (4 is running).
    const ask = `(Get-ScheduledTask -TaskName '${TASK}' -ErrorAction Stop).State.value__`;
    const { status, output } = await runProgram(
      'powershell.exe',
      '-NoProfile',
      '-NonInteractive',
      '-Command',
      ask,
    );
    if (status !== 0) return 'not_installed';
    return output === '4' ? 'running' : 'stopped';
  },
};

function escapeXml(text: string): string {
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;');
}
