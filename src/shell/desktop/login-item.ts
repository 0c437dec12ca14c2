// Has the system start the application when the person logs in.
import { access, mkdir, rm, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import type { LoginItem } from '#shell/shell.ts';
import { runProgram } from './run-program.ts';

/** As this start was made. */
const command = (): readonly string[] => [process.execPath, ...process.argv.slice(1, 2)];

/**
 * Paths and texts are handed over as functions, so the environment is read at each use and not
 * when the item is made.
 */
export function loginItem(platform = process.platform): LoginItem {
  if (platform === 'win32') return registryItem;
  return platform === 'darwin'
    ? fileItem(() => join(homedir(), 'Library/LaunchAgents/kestro.plist'), launchAgent)
    : fileItem(
        () => join(process.env.XDG_CONFIG_HOME ?? join(homedir(), '.config'), 'autostart/kestro.desktop'),
        desktopEntry,
      );
}

/**
 * The file itself is the setting: it exists when the start at login is on.
 */
const fileItem = (file: () => string, text: () => string): LoginItem => ({
  isOn: () =>
    access(file()).then(
      () => true,
      () => false,
    ),
  async set(on) {
    // With force, switching off what is already off is no error.
    if (!on) return rm(file(), { force: true });
    await mkdir(dirname(file()), { recursive: true });
    await writeFile(file(), text());
  },
});

function desktopEntry(): string {
  // Inside the quotes of an Exec line ", `, $ and \ need a backslash, and % is doubled because it
  // starts a field code: a$b 5% becomes "a\$b 5%%".
  const quoted = command().map(part => `"${part.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`);
  return [
    '[Desktop Entry]',
    'Type=Application',
    'Name=kestro',
    `Exec=${quoted.join(' ')}`,
    `Path=${process.cwd()}`,
    '',
  ].join('\n');
}

function launchAgent(): string {
  // Turns & into &#38; in a single pass, so the & of an inserted escape is not escaped again.
  const escaped = (text: string) => text.replace(/[&<>]/g, sign => `&#${sign.charCodeAt(0)};`);
  const parts = command().map(part => `<string>${escaped(part)}</string>`);
  return `<?xml version="1.0" encoding="UTF-8"?>
<plist version="1.0"><dict>
<key>Label</key><string>kestro</string>
<key>ProgramArguments</key><array>${parts.join('')}</array>
<key>WorkingDirectory</key><string>${escaped(process.cwd())}</string>
<key>RunAtLoad</key><true/>
</dict></plist>
`;
}

const run = ['HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run', '/v', 'kestro'];

const registryItem: LoginItem = {
  // The query fails when there is no such value, and that counts as off.
  isOn: () =>
    runProgram('reg', ['query', ...run]).then(
      () => true,
      () => false,
    ),
  async set(on) {
    const value = command()
      .map(part => `"${part}"`)
      .join(' ');
    // With /f nothing is asked back, for which nobody would be there. Deleting a missing value
    // would fail, so it is looked up first.
    if (on) await runProgram('reg', ['add', ...run, '/t', 'REG_SZ', '/d', value, '/f']);
    else if (await registryItem.isOn()) await runProgram('reg', ['delete', ...run, '/f']);
  },
};
