// What the desktop does for us: opening in other programs, the Trash, the list of recent documents, mail.
import { readFile, rename, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Turns } from '#shared/turns.ts';
import type { SystemCalls } from '#shell/shell.ts';
import { runProgram } from './run-program.ts';
import { attachWithWindowsMail } from './windows-mail.ts';

export function systemCalls(platform = process.platform): SystemCalls {
  if (platform === 'darwin') return macCalls;
  if (platform === 'win32') return windowsCalls;
  return linuxCalls;
}

const turns = new Turns();
const nothing = async () => undefined;

const linuxCalls: SystemCalls = {
  open: async target => void (await runProgram('xdg-open', [target])),
  async showInFolder(path) {
    const file = pathToFileURL(path).href;
    const service = 'org.freedesktop.FileManager1';
    const call = ['--session', `--dest=${service}`, '--object-path=/org/freedesktop/FileManager1'];
    try {
      await runProgram('gdbus', [
        'call',
        ...call,
        `--method=${service}.ShowItems`,
        `['${file.replaceAll("'", '%27')}']`,
        '',
      ]);
    } catch {
      // No file manager answers; the folder alone can still be opened.
      await linuxCalls.open(dirname(path));
    }
  },
  moveToTrash: async path => void (await runProgram('gio', ['trash', '--', path])),
  // Each change starts from the list that the one before it wrote.
  addToRecent: path => turns.run('recent', () => addToRecentFile(path)),
  async mail({ to, subject, attachments = [] }) {
    const options = [
      '--utf8',
      ...(subject ? ['--subject', subject] : []),
      ...attachments.flatMap(file => ['--attach', file]),
    ];
    await runProgram('xdg-email', [...options, ...(to ? [to] : [])]);
  },
};

const macCalls: SystemCalls = {
  open: async target => void (await runProgram('open', [target])),
  showInFolder: async path => void (await runProgram('open', ['-R', path])),
  async moveToTrash(path) {
    const script = 'on run {p}\ntell application "Finder" to delete POSIX file p\nend run';
    await runProgram('osascript', ['-e', script, path]);
  },
  addToRecent: nothing,
  // The system's own road to the mail program that the person chose; what it is given never stands in the script.
  async mail({ subject = '', attachments = [] }) {
    const script = `ObjC.import('AppKit');
function run([subject, ...paths]) {
  const mail = $.NSSharingService.sharingServiceNamed($.NSSharingServiceNameComposeEmail);
  const files = $(paths.map(path => $.NSURL.fileURLWithPath(path)));
  if (!mail.canPerformWithItems(files)) throw new Error('No mail program takes attachments.');
  mail.subject = subject;
  mail.performWithItems(files);
  $.NSRunLoop.currentRunLoop.runUntilDate($.NSDate.dateWithTimeIntervalSinceNow(5));
}`;
    await runProgram('osascript', ['-l', 'JavaScript', '-e', script, subject, ...attachments]);
  },
};

const windowsCalls: SystemCalls = {
  open: async target => void (await runProgram('rundll32', ['url.dll,FileProtocolHandler', target])),
  // Explorer answers 1 even when it did what was asked.
  showInFolder: path => runProgram('explorer', [`/select,${path}`]).then(nothing, nothing),
  async moveToTrash(path) {
    // PowerShell reads its arguments as further code, so a file's name must not stand among them.
    const script =
      "Add-Type -AssemblyName Microsoft.VisualBasic; [Microsoft.VisualBasic.FileIO.FileSystem]::DeleteFile($env:KESTRO_FILE, 'OnlyErrorDialogs', 'SendToRecycleBin')";
    await runProgram('powershell', ['-NoProfile', '-Command', script], { KESTRO_FILE: path });
  },
  addToRecent: nothing,
  async mail({ subject = '', attachments: [file] = [] }) {
    if (file === undefined || !(await attachWithWindowsMail(file, subject)))
      throw new Error('No mail program took the file.');
  },
};

/** The list that file managers and other programs show; entries of others stay as they are. */
async function addToRecentFile(path: string): Promise<void> {
  const list = join(process.env.XDG_DATA_HOME ?? join(homedir(), '.local/share'), 'recently-used.xbel');
  const stored = await readFile(list, 'utf8').catch(() => emptyList);
  const end = stored.lastIndexOf('</xbel>');
  if (end < 0) return;
  const address = pathToFileURL(path).href.replaceAll('&', '&amp;').replaceAll("'", '&apos;');
  const now = new Date().toISOString();
  const others = stored
    .slice(0, end)
    .replace(/\s*<bookmark [\s\S]*?<\/bookmark>/g, bookmark =>
      bookmark.includes(`href="${address}"`) ? '' : bookmark,
    );
  const entry = `  <bookmark href="${address}" added="${now}" modified="${now}" visited="${now}">
    <info>
      <metadata owner="http://freedesktop.org">
        <bookmark:applications>
          <bookmark:application name="Kestro" exec="&apos;kestro %u&apos;" modified="${now}" count="1"/>
        </bookmark:applications>
      </metadata>
    </info>
  </bookmark>
`;
  await writeFile(`${list}.kestro`, `${others.trimEnd()}\n${entry}</xbel>\n`, { mode: 0o600 });
  await rename(`${list}.kestro`, list);
}

const emptyList = `<?xml version="1.0" encoding="UTF-8"?>
<xbel version="1.0" xmlns:bookmark="http://www.freedesktop.org/standards/desktop-bookmarks" xmlns:mime="http://www.freedesktop.org/standards/shared-mime-info">
</xbel>
`;
