// All commands that can be run now: those of the window, and those of the document in front.
import { kestro } from '#bridge/kestro.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import { withoutKeys } from '#pages/shared/commands/shortcuts.ts';
import type { DocumentViewState } from '#pages/shared/document-view.ts';
import { ribbonFolded } from '#pages/workbench/ribbon/folding.ts';
import { shownSection } from '#pages/workbench/settings/shown-section.ts';
import type { Appearance } from '#shared/channels/window.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { chatSide, showChat, toggleChat } from './chat-side.ts';
import { fileCommands } from './file-commands.ts';
import { frontTab, type TabsState } from './tabs.ts';
import type { Workbench } from './workbench.ts';

export const zoomSteps = [0.25, 0.5, 0.75, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 3, 4, 5];

/** The front document's commands win where the window has one of the same id. */
export function allCommands(
  workbench: Workbench,
  tabs: TabsState,
  view: DocumentViewState | undefined,
): ReadonlyMap<string, Command> {
  const own = [
    ...fileCommands(workbench, tabs),
    ...tabCommands(workbench, tabs),
    ...zoomCommands(tabs, view?.zoom),
    ...appearanceCommands(workbench),
    {
      id: 'view.chat',
      label: tr('Chat'),
      icon: 'Chat',
      shortcut: 'Mod+Shift+I',
      enabled: true,
      checked: chatSide.state().isOpen,
      run: toggleChat,
    },
    { id: 'chat.show', label: tr('Show Chat'), enabled: true, run: showChat },
    ...sectionCommands(workbench),
    {
      id: 'view.ribbon',
      label: tr('Ribbon'),
      shortcut: 'Mod+F1',
      enabled: true,
      checked: !ribbonFolded.state(),
      run: () => ribbonFolded.set(!ribbonFolded.state()),
    },
  ];
  const theirs = [...(view?.commands ?? [])];
  // The first one takes a key: a document's commands go before those of the window, whichever of them has an id last.
  const taken = new Set(theirs.flatMap(([, { shortcut = '' }]) => shortcut.split(' ')));
  const ours = own.map(command => [command.id, withoutKeys(command, taken)] as const);
  return new Map([...theirs, ...ours, ...theirs]);
}

/** The sections to which notices and messages lead. */
const sectionCommands = (workbench: Workbench): readonly Command[] =>
  [
    { id: 'models', label: tr('Models…') },
    { id: 'servers', label: tr('Servers…') },
    { id: 'skills', label: tr('Skills…') },
    { id: 'automations', label: tr('Automations…') },
    { id: 'account', label: tr('Account…') },
    { id: 'support', label: tr('Contact Support') },
  ].map(({ id, label }) => ({
    id: `settings.${id}`,
    label,
    enabled: true,
    run() {
      shownSection.set(id);
      workbench.openSettings();
    },
  }));

function tabCommands(workbench: Workbench, { tabs }: TabsState): readonly Command[] {
  const enabled = tabs.length > 0;
  return [
    {
      id: 'window.settings',
      label: tr('Settings…'),
      icon: 'Settings',
      shortcut: 'Mod+,',
      enabled: true,
      run: () => workbench.openSettings(),
    },
    { id: 'window.start', label: tr('Start'), icon: 'Home', enabled: true, run: () => workbench.show(null) },
    {
      id: 'window.nextTab',
      label: tr('Next Document'),
      shortcut: 'Mod+Tab Mod+PageDown Mod+F6',
      enabled,
      run: () => workbench.showBeside(1),
    },
    {
      id: 'window.previousTab',
      label: tr('Previous Document'),
      shortcut: 'Mod+Shift+Tab Mod+PageUp Mod+Shift+F6',
      enabled,
      run: () => workbench.showBeside(-1),
    },
  ];
}

function zoomCommands(tabs: TabsState, zoom: number | undefined): readonly Command[] {
  const tab = frontTab(tabs);
  const command = (
    id: string,
    label: string,
    shortcut: string,
    icon: string,
    step: (now: number) => number | undefined,
  ): Command => ({
    id,
    label,
    shortcut,
    icon,
    enabled: zoom !== undefined && step(zoom) !== undefined,
    run: () => {
      if (tab?.phase !== 'ready') return;
      // Keys come faster than commands are made anew.
      const to = step(tab.view.state().zoom ?? 1);
      if (to) tab.view.setZoom(to);
    },
  });
  // Half a percent apart counts as the same step.
  const larger = (now: number) => zoomSteps.find(step => step > now + 0.005);
  const smaller = (now: number) => zoomSteps.findLast(step => step < now - 0.005);
  return [
    command('view.zoomIn', tr('Zoom In'), 'Mod+Plus Mod+=', 'ZoomIn', larger),
    command('view.zoomOut', tr('Zoom Out'), 'Mod+-', 'ZoomOut', smaller),
    command('view.zoomActual', tr('Actual Size'), 'Mod+0', 'ZoomFit', () => 1),
  ];
}

function appearanceCommands(workbench: Workbench): readonly Command[] {
  const labels = { system: tr('Same as System'), light: tr('Light'), dark: tr('Dark') };
  return Object.entries(labels).map(([name, label]) => ({
    id: `view.appearance.${name}`,
    label,
    enabled: true,
    checked: workbench.appearance.state() === name,
    run: () => kestro().request(IPC.setAppearance, { appearance: name as Appearance }),
  }));
}
