// The application's menu for the window in front. Items whose id is a command of the page are run there; the
// others are done by the main process.
import type { MenuItem } from '#shell/shell.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { gridAndGuidesCommands, type MenuState } from './menu-state.ts';

/** What the main process does itself, by the item's id. An item that nobody answers for isn't shown. */
export type MenuActions = Readonly<Record<string, MenuItem['click']>>;

export function applicationMenu(
  state: MenuState,
  actions: MenuActions,
  platform: NodeJS.Platform,
): readonly MenuItem[] {
  const aboutApplication = [
    ...own(actions, 'help.about', tr('About kestro')),
    ...own(actions, 'help.updates', tr('Check for Updates…')),
  ];
  return [
    // Where people of that system look for these.
    ...(platform === 'darwin' ? [submenu('application', 'kestro', aboutApplication)] : []),
    submenu('file', tr('&File'), fileMenu(state, actions)),
    submenu('edit', tr('&Edit'), editMenu()),
    submenu('view', tr('&View'), viewMenu(state, actions)),
    helpMenu(actions, platform),
  ];
}

const submenu = (id: string, label: string, items: readonly MenuItem[]): MenuItem => ({
  id,
  kind: 'normal',
  label,
  submenu: items,
});

const separator = (id: string): MenuItem => ({ id, kind: 'separator', label: '' });

/** The page knows whether its command can be used; where it has none, the item is off. */
const command = (id: string, label: string, more: Partial<MenuItem> = {}): MenuItem => ({
  id,
  kind: 'normal',
  label,
  enabled: false,
  ...more,
});

/** An item of the main process. */
function own(
  actions: MenuActions,
  id: string,
  label: string,
  more: Partial<MenuItem> = {},
): readonly MenuItem[] {
  const click = actions[id];
  return click ? [{ id, kind: 'normal', label, click, ...more }] : [];
}

function fileMenu(state: MenuState, actions: MenuActions): readonly MenuItem[] {
  const visible = state.front !== null && isOffice(state.front);
  const saving = { enabled: state.saveEnabled };
  return [
    submenu('file.new', tr('&New'), [
      command('file.newWord', tr('Word Document')),
      command('file.newWorkbook', tr('Workbook')),
      command('file.newPresentation', tr('Presentation')),
      command('file.newText', tr('Text File')),
    ]),
    command('file.newFromTemplate', tr('New &from Template…')),
    ...personalTemplates(state, actions),
    ...own(actions, 'file.newWindow', tr('New W&indow')),
    command('file.open', tr('&Open…')),
    {
      ...submenu('file.recent', tr('Open &Recent'), recentItems(state)),
      enabled: state.recent.length > 0,
    },
    command('file.openAsText', tr('Open as &Text…')),
    command('file.openOriginal', tr('Open Original…')),
    separator('file.keeping'),
    command('file.recoverUnsaved', tr('Reco&ver Unsaved Documents…')),
    command('file.versions', tr('Browse Version &History…')),
    separator('file.saving'),
    ...own(actions, 'document-save', tr('&Save'), { ...saving, shortcut: 'Mod+S' }),
    ...own(actions, 'document-save-as', tr('Save &As…'), { ...saving, shortcut: 'Mod+Shift+S' }),
    command('file.saveTemplate', tr('Save as Te&mplate…'), { visible }),
    ...own(actions, 'document-save-all', tr('Save A&ll'), { enabled: state.saveAllEnabled }),
    command('file.rename', tr('Rename…')),
    command('file.properties', tr('Prop&erties…'), { visible }),
    command('pane.links', tr('Edit Lin&ks'), { visible }),
    command('file.compatibility', tr('Check Compati&bility…'), { visible: state.front === 'docx' }),
    separator('file.output'),
    command('file.export', tr('E&xport…'), { visible }),
    command('file.saveWebPage', tr('Save as Web Page…'), { visible: state.front === 'xlsx' }),
    command('file.savePicture', tr('Save Slide as Picture…'), { visible: state.front === 'pptx' }),
    command('file.savePictures', tr('Save All Slides as Pictures…'), { visible: state.front === 'pptx' }),
    command('file.saveMovie', tr('Save Slides as Movie…'), { visible: state.front === 'pptx' }),
    command('file.saveOutline', tr('Save Outline as Rich Text…'), { visible: state.front === 'pptx' }),
    command('file.print', tr('&Print…')),
    command('file.send', tr('Sen&d…')),
    separator('file.protection'),
    command('file.passwords', tr('Pass&words…'), { visible }),
    command('file.modifyPassword', tr('Password to Modif&y…'), { visible }),
    ...readOnlyRecommendedItem(state, actions),
    separator('file.end'),
    command('window.settings', tr('Settin&gs…')),
    command('file.close', tr('&Close')),
    ...own(actions, 'file.quit', tr('&Quit'), { shortcut: 'Mod+Q' }),
  ];
}

/** As on the Start screen, where the rest of them is. */
const recentItems = ({ recent }: MenuState): readonly MenuItem[] =>
  recent.slice(0, 15).map(({ name, open }, at) => ({
    id: `file.recent.${at + 1}`,
    kind: 'normal',
    label: name.replaceAll('&', '&&'),
    click: open,
  }));

/** Of the kind in front, else all; nothing where there are none. */
function personalTemplates({ front, templates }: MenuState, actions: MenuActions): readonly MenuItem[] {
  const isEdited = front !== null && isOffice(front);
  const fitting = templates.filter(({ kind }) => !isEdited || kind === front);
  if (fitting.length === 0) return [];
  const items = fitting.map(({ name, open }, at) => ({
    id: `file.template.${at + 1}`,
    kind: 'normal' as const,
    label: name.replaceAll('&', '&&'),
    click: open,
  }));
  return [
    submenu('file.templates', tr('Personal Templates'), [
      ...items,
      separator('file.templates.line'),
      ...own(actions, 'file.templatesFolder', tr('Open Personal Templates Folder')),
    ]),
  ];
}

/** Word documents don't have it. The check is the document's to report, so choosing it changes nothing here. */
function readOnlyRecommendedItem(state: MenuState, actions: MenuActions): readonly MenuItem[] {
  if (state.front === 'docx' || state.readOnlyRecommended === undefined) return [];
  return own(actions, 'always-open-read-only', tr('Always Open as Read-only'), {
    kind: 'check',
    checked: state.readOnlyRecommended,
  });
}

const editMenu = (): readonly MenuItem[] => [
  command('edit.undo', tr('&Undo')),
  command('edit.redo', tr('&Redo')),
  separator('edit.clipboard'),
  command('edit.cut', tr('Cu&t')),
  command('edit.copy', tr('&Copy')),
  command('edit.paste', tr('&Paste')),
  separator('edit.finding'),
  command('edit.selectAll', tr('Select &All')),
  command('edit.find', tr('&Find…')),
  command('edit.replace', tr('R&eplace…')),
];

const viewMenu = (state: MenuState, actions: MenuActions): readonly MenuItem[] => [
  command('view.zoomIn', tr('Zoom &In')),
  command('view.zoomOut', tr('Zoom &Out')),
  command('view.zoomActual', tr('&Actual Size')),
  separator('view.appearanceLine'),
  command('view.ribbon', tr('&Ribbon')),
  command('view.chat', tr('&Chat')),
  submenu('view.appearance', tr('A&ppearance'), [
    command('view.appearance.system', tr('&Same as System')),
    command('view.appearance.light', tr('&Light')),
    command('view.appearance.dark', tr('&Dark')),
  ]),
  submenu('view.arrange', tr('Arrange &Windows'), [
    ...own(actions, 'window.arrange.tiled', tr('&Tiled')),
    ...own(actions, 'window.arrange.horizontal', tr('&Horizontal')),
    ...own(actions, 'window.arrange.vertical', tr('&Vertical')),
    ...own(actions, 'window.arrange.cascade', tr('&Cascade')),
  ]),
  separator('view.grid'),
  {
    ...submenu('view.gridAndGuides', tr('&Grid and Guides'), gridAndGuidesSubmenu(state)),
    visible: state.front === 'pptx',
  },
];

function gridAndGuidesSubmenu({ gridAndGuides }: MenuState): readonly MenuItem[] {
  const enabled = gridAndGuides !== undefined;
  const checks = Object.entries(gridAndGuidesCommands).map(([command, label]): MenuItem => {
    const checked = gridAndGuides?.[command as keyof typeof gridAndGuidesCommands] === true;
    return { id: command, kind: 'check', label, enabled, checked };
  });
  return [
    ...checks,
    separator('view.gridOptionsLine'),
    command('view.gridOptions', tr('Grid Options…'), { enabled }),
  ];
}

/** Last in the menu bar. On macOS, About and updates stand in the application's own menu. */
export function helpMenu(actions: MenuActions, platform: NodeJS.Platform): MenuItem {
  const elsewhereOnMac = [
    separator('help.aboutLine'),
    ...(platform === 'win32' ? own(actions, 'help.updates', tr('Check for Updates…')) : []),
    ...own(actions, 'help.about', tr('About kestro')),
  ];
  return submenu('help', platform === 'darwin' ? tr('Help') : tr('He&lp'), [
    ...own(actions, 'help.website', tr('kestro Website')),
    ...own(actions, 'help.support', tr('Contact Support')),
    ...(platform === 'darwin' ? [] : elsewhereOnMac),
  ]);
}
