// What the rooms of the main process stand on: windows, the way to their pages, and what rooms tell each other.
import { join } from 'node:path';
import type { SettingsFile } from '#main/files/stores/settings-file.ts';
import { CarriedQuestions } from '#main/pages/messages/carried-questions.ts';
import { guardedMessages } from '#main/pages/messages/guard.ts';
import { MenuStates } from '#main/pages/messages/menu-states.ts';
import { entryUrl } from '#main/pages/scheme/app-scheme.ts';
import type { RenderingPolicy } from '#main/start/rendering-policy.ts';
import { Happened } from '#main/windows/happened.ts';
import { type Senders, sendersOf } from '#main/windows/send.ts';
import { WindowPlaces } from '#main/windows/window-places.ts';
import { WindowSlots } from '#main/windows/window-slots.ts';
import { Workbench } from '#main/windows/workbench.ts';
import { WorkbenchWindows } from '#main/windows/workbench-windows.ts';
import type { AheadAnswer } from '#shell/dialogs/answered-ahead.ts';
import type { Launch, Messages, Shell } from '#shell/shell.ts';
import { Quitting } from './quitting.ts';

/** What the application begins with. */
export interface Start {
  readonly shell: Shell;
  readonly launch: Launch;
  readonly settings: SettingsFile;
  readonly rendering: RenderingPolicy;
  /** The folder of the built application. */
  readonly built: string;
  /** Answers to questions, which an automated check gives ahead. */
  readonly answers: AheadAnswer[];
  readonly testing: boolean;
}

/** Given to every room, which takes what it needs. */
export interface Ground {
  readonly shell: Shell;
  readonly settings: SettingsFile;
  /** The application's own folder. */
  readonly dataFolder: string;
  /** With the guard before them. */
  readonly messages: Messages;
  readonly senders: Senders;
  readonly workbench: Workbench;
  readonly windows: WorkbenchWindows;
  readonly happened: Happened;
}

export interface Grounds {
  readonly ground: Ground;
  readonly menuStates: MenuStates;
  readonly quitting: Quitting;
  /** The windows that stood when the application ended. */
  readonly slots: WindowSlots;
}

export function openGround(shell: Shell, settings: SettingsFile): Grounds {
  const dataFolder = shell.application.folder('data');
  const happened = new Happened();
  const workbench = new Workbench();
  const menuStates = new MenuStates(() => workbench.frontId());
  const pages = { isWorkbench: (window: number) => workbench.has(window), entryUrl };
  const carried = new CarriedQuestions();
  happened.pageLeft.subscribe(window => carried.pageLeft(window));
  happened.windowClosed.subscribe(({ window }) => carried.pageLeft(window));
  const messages = guardedMessages(shell.messages, pages, menuStates, carried);
  const senders = sendersOf(messages, workbench);
  const quitting = new Quitting(shell, settings);
  const slots = new WindowSlots(join(dataFolder, 'window-slots.json'), workbench, () => quitting.isConfirmed);
  const places = new WindowPlaces(join(dataFolder, 'window-places.json'));
  const windows = new WorkbenchWindows(shell, workbench, slots, places, happened);
  const ground = { shell, settings, dataFolder, messages, senders, workbench, windows, happened };
  return { ground, menuStates, quitting, slots };
}
