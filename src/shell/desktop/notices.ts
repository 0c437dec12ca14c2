// Notices of the desktop. Where there is no service for them, nothing is shown.
import { spawn } from 'node:child_process';
import type { Notices } from '#shell/shell.ts';
import { runProgram } from './run-program.ts';

const service = 'org.freedesktop.Notifications';
/**
 * One hour; after that an unanswered notice counts as not clicked.
 */
const longestMs = 60 * 60_000;

/**
 * What `show` resolves to is whether the person clicked the notice, not whether it appeared.
 */
export function desktopNotices(platform = process.platform): Notices {
  if (platform === 'linux') return { show: shownByService };
  if (platform === 'darwin') return { show: shownByScript };
  return platform === 'win32' ? { show: shownByBalloon } : { show: async () => false };
}

/** Services may read a text as markup, and titles of chats are written by models. */
const quoted = (text: string) => `'${text.replace(/[<>&\s]+/g, ' ').replace(/[\\']/g, '\\$&')}'`;

async function shownByService({ title, body }: Parameters<Notices['show']>[0]): Promise<boolean> {
  const path = '/org/freedesktop/Notifications';
  // Started before the notice is sent, as signals are not repeated for a listener that comes
  // later.
  const heard = new SignalListener();
  try {
    const shown = await runProgram('gdbus', [
      ...['call', '--session', `--dest=${service}`, `--object-path=${path}`, `--method=${service}.Notify`],
      ...[quoted('kestro'), 'uint32 0', quoted(''), quoted(title), quoted(body)],
      ...["['default', 'Open']", '@a{sv} {}', 'int32 -1'],
    ]);
    // The call prints '(uint32 7,)', which gives '7', the number that the signals name too.
    const id = /uint32 (\d+)/.exec(shown)?.[1];
    // The await matters: without it `finally` would stop the listener before a click could come.
    return id !== undefined && (await heard.isClicked(id));
  } finally {
    heard.end();
  }
}

/** What the service says of notices: it is listened to before one is shown. */
class SignalListener {
  readonly #program = spawn('gdbus', ['monitor', '--session', `--dest=${service}`], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  /**
   * Everything heard is kept, because a signal may come before the number of the notice is known.
   */
  #text = '';

  constructor() {
    // Where the program is missing, the error event would end this process if nobody listened.
    this.#program.on('error', () => {});
    this.#program.stdout.on('data', piece => {
      this.#text += piece;
    });
  }

  isClicked(id: string): Promise<boolean> {
    // The comma ends the number, so 7 doesn't match 70.
    const clicked = new RegExp(`ActionInvoked \\(uint32 ${id},`);
    const closed = new RegExp(`NotificationClosed \\(uint32 ${id},`);
    return new Promise(answered => {
      const look = () => {
        // Clicked is tested first: a service may report a notice as closed right after the click
        // on it.
        if (clicked.test(this.#text)) answered(true);
        else if (closed.test(this.#text)) answered(false);
      };
      // Runs after the constructor's listener, so #text already holds the new piece.
      this.#program.stdout.on('data', look);
      this.#program.on('close', () => answered(false));
      // Unref keeps this timer from holding the process open.
      setTimeout(() => answered(false), longestMs).unref();
      // Looks once at what came before this call.
      look();
    });
  }

  end(): void {
    this.#program.kill();
  }
}

/** Its notices can't be clicked. */
async function shownByScript({ title, body }: Parameters<Notices['show']>[0]): Promise<boolean> {
  // Title and body arrive as arguments of the script, so quotes in them can't become part of its
  // code.
  const script = 'on run {t, b}\ndisplay notification b with title t\nend run';
  await runProgram('osascript', ['-e', script, title, body]);
  return false;
}

/**
 * Events are handled only while DoEvents runs, hence the loop; it ends with a click, a close or
 * after one minute, and then the icon is removed.
 */
const balloon = `
Add-Type -AssemblyName System.Windows.Forms, System.Drawing
$icon = New-Object Windows.Forms.NotifyIcon
$icon.Icon = try { [Drawing.Icon]::ExtractAssociatedIcon($env:KESTRO_PROGRAM) } catch { [Drawing.SystemIcons]::Information }
$icon.Visible = $true
$script:answer = $null
$icon.add_BalloonTipClicked({ $script:answer = 'clicked' })
$icon.add_BalloonTipClosed({ $script:answer = 'closed' })
$icon.ShowBalloonTip(10000, $env:KESTRO_TITLE, $env:KESTRO_BODY, 'None')
$end = (Get-Date).AddMinutes(1)
while (-not $script:answer -and (Get-Date) -lt $end) { [Windows.Forms.Application]::DoEvents(); Start-Sleep -Milliseconds 100 }
$icon.Dispose()
$script:answer
`;

async function shownByBalloon({ title, body }: Parameters<Notices['show']>[0]): Promise<boolean> {
  // PowerShell expects an encoded command as Base64 of UTF-16LE. The texts travel in the
  // environment and are never parsed as script.
  const encoded = Buffer.from(balloon, 'utf16le').toString('base64');
  const shown = await runProgram('powershell', ['-NoProfile', '-STA', '-EncodedCommand', encoded], {
    KESTRO_PROGRAM: process.execPath,
    KESTRO_TITLE: title,
    // Without a text nothing is shown.
    KESTRO_BODY: body || ' ',
  });
  // A balloon that closed or ran out of time prints something else or nothing, and counts as not
  // clicked.
  return shown.trim() === 'clicked';
}
