// The icon by which the person reaches the application while it works without a window. On macOS that is the Dock's.
import type { Tray } from '#shell/shell.ts';
import { StatusNotifier } from './status-notifier.ts';
import { WindowsTray } from './windows-tray.ts';

export function desktopTray(platform = process.platform): Tray {
  if (platform === 'linux') return new StatusNotifier();
  if (platform === 'win32') return new WindowsTray();
  return { show() {} };
}
