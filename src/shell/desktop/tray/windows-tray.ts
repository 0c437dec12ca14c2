// The icon on Windows: a script of the system's own shell shows it, and tells what was clicked.
import { type ChildProcess, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import type { Tray, TrayContent } from '#shell/shell.ts';

/** Each line that comes in is the whole content; each that goes out the number of an entry, 0 for the icon itself. */
const script = `
Add-Type -AssemblyName System.Windows.Forms, System.Drawing
$icon = New-Object Windows.Forms.NotifyIcon
$icon.Icon = try { [Drawing.Icon]::ExtractAssociatedIcon($env:KESTRO_PROGRAM) } catch { [Drawing.SystemIcons]::Application }
$icon.ContextMenuStrip = New-Object Windows.Forms.ContextMenuStrip
$icon.add_MouseClick({ if ($_.Button -eq 'Left') { [Console]::Out.WriteLine(0) } })
$line = [Console]::In.ReadLineAsync()
while ($true) {
  [Windows.Forms.Application]::DoEvents()
  if (-not $line.Wait(50)) { continue }
  if ($null -eq $line.Result) { break }
  $content = $line.Result | ConvertFrom-Json
  $icon.Text = $content.tooltip
  $icon.ContextMenuStrip.Items.Clear()
  foreach ($entry in $content.items) {
    if ($null -eq $entry.label) { [void]$icon.ContextMenuStrip.Items.Add('-'); continue }
    $item = $icon.ContextMenuStrip.Items.Add($entry.label.Replace('&', '&&'))
    $item.Tag = $entry.number
    $item.add_Click({ [Console]::Out.WriteLine($this.Tag) })
  }
  $icon.Visible = $true
  $line = [Console]::In.ReadLineAsync()
}
$icon.Dispose()
`;

/** Whatever the encoding in which the script reads. */
const plain = (json: string) =>
  json.replace(/[^ -~]/g, letter => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`);

/** Longer ones are refused. */
const longestTooltip = 63;

export class WindowsTray implements Tray {
  #program: ChildProcess | undefined;
  #content: TrayContent | undefined;

  show(content: TrayContent | undefined): void {
    this.#content = content;
    if (!content) {
      // The script ends with what it reads, and takes the icon along.
      this.#program?.stdin?.end();
      this.#program = undefined;
      return;
    }
    this.#program ??= this.#start();
    const items = content.items.map((item, at) => (item ? { label: item.label, number: at + 1 } : {}));
    const shown = { tooltip: content.tooltip.slice(0, longestTooltip), items };
    this.#program.stdin?.write(`${plain(JSON.stringify(shown))}\n`);
  }

  #start(): ChildProcess {
    const encoded = Buffer.from(script, 'utf16le').toString('base64');
    const program = spawn('powershell', ['-NoProfile', '-STA', '-EncodedCommand', encoded], {
      stdio: ['pipe', 'pipe', 'ignore'],
      windowsHide: true,
      env: { ...process.env, KESTRO_PROGRAM: process.execPath },
    });
    program.on('error', error => console.warn('[tray] no icon is shown:', error.message));
    program.stdin.on('error', () => {});
    createInterface(program.stdout).on('line', line => {
      const number = Number(line);
      if (number === 0) this.#content?.open();
      else this.#content?.items[number - 1]?.click();
    });
    return program;
  }
}
