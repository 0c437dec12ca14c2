// Channels of a workbench window: its start, its menu, its session, who works in it, and what the device allows.
import type { DeviceBudgets } from '#shared/device-budgets.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';
import type { MenuItem } from '#shared/menu.ts';
import type { Settings } from '#shared/settings.ts';
import { event, message, request } from './channel.ts';

/** What a page needs to draw itself the first time. */
export interface WindowStart {
  readonly menu: readonly MenuItem[];
  /** The last session of this window's slot, as the page wrote it. */
  readonly session: string | null;
  readonly budgets: DeviceBudgets;
  /** What the application may use: less than the machine has where it runs under a limit. */
  readonly memoryMb: number;
  readonly settings: Settings;
  readonly softwareRendering: boolean;
  readonly platform: 'linux' | 'darwin' | 'win32';
  readonly version: string;
}

/** The Start screen as it stands in a window, which the next start shows until the page itself is there. */
export interface StartPicture {
  readonly markup: string;
  readonly styles: string;
  /** The system preferred dark windows when it was taken. */
  readonly systemDark: boolean;
}

export const windowChannels = {
  windowStart: request<void, WindowStart>('window:start'),
  /** The page has subscribed to all events: what waited for it may come. */
  windowListens: message<void>('window:listens'),
  keepStartPicture: message<StartPicture>('window:keep-start-picture'),
  /** Its last tab was dragged to another window, and nothing else stands in it. */
  windowLeft: message<void>('window:left'),
  saveWindowSession: request<{ readonly text: string }, void>('window:save-session'),

  menuChanged: event<readonly MenuItem[]>('menu:changed'),
  /** An item that no command of the page answers was chosen. */
  menuClicked: message<{ readonly id: string }>('menu:clicked'),
  menuSaveEnabled: message<boolean>('menu:save-enabled'),
  /** The kind of the document in front decides which commands the menu shows. */
  menuFront: message<DocumentKind | null>('menu:front'),
  /** What View ▸ Grid and Guides shows, by the ids of its commands; `null` where the document has neither. */
  menuGridAndGuides: message<Readonly<Record<string, boolean>> | null>('menu:grid-and-guides'),
  /** Whether the workbook in front asks to be opened read-only. */
  menuReadOnlyRecommended: message<boolean | null>('menu:read-only-recommended'),
  /** The menu asks the page to run a command of the window or of the document in front. */
  runCommand: event<{ readonly command: string; readonly value?: string }>('menu:run-command'),

  deviceBudgets: event<DeviceBudgets>('device:budgets'),
  /** Makes this page give back decoded pictures, fonts and garbage; false when that wasn't possible. */
  releaseMemory: request<void, boolean>('device:release-memory'),
  pageMemoryMb: request<void, number>('device:page-memory'),
};
