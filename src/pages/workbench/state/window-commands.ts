// Commands of the window itself, beside those of the document in front.
import { kestro } from '#bridge/kestro.ts';
import type { Command } from '#pages/workbench/commands.ts';
import type { DocumentViewState } from '#pages/workbench/document-view.ts';
import { IPC } from '#shared/channels.ts';
import type { DocumentKind } from '#shared/documents.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { frontTab, type TabsState } from './tabs.ts';
import type { Workbench } from './workbench.ts';

export const zoomSteps = [0.25, 0.5, 0.75, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 3, 4, 5];

/** All that can be done now: the window's commands, then the front document's, which win where both have one. */
export function allCommands(
  workbench: Workbench,
  tabs: TabsState,
  view: DocumentViewState | undefined,
): ReadonlyMap<string, Command> {
  const commands = windowCommands(workbench, tabs, view).map(command => [command.id, command] as const);
  return new Map([...commands, ...(view?.commands ?? [])]);
}

function windowCommands(
  workbench: Workbench,
  tabs: TabsState,
  view: DocumentViewState | undefined,
): readonly Command[] {
  const tab = frontTab(tabs);
  const ready = tab?.phase === 'ready' ? tab : undefined;
  const isOffice = ready !== undefined && ['docx', 'xlsx', 'pptx'].includes(ready.document.kind);
  const isEdited = isOffice || ready?.document.kind === 'text';
  const always = (id: string, label: string, run: Command['run'], more: Partial<Command> = {}): Command => {
    return { id, label, enabled: true, run, ...more };
  };
  const create = (kind: DocumentKind) => () => workbench.create(kind);
  const zoomTo = (pick: (zoom: number) => number | undefined) => () => {
    const zoom = view?.zoom && pick(view.zoom);
    if (zoom) ready?.view.setZoom(zoom);
  };
  const zoomable = { enabled: view?.zoom !== undefined };
  return [
    always('file.newWord', tr('Word Document'), create('docx'), { shortcut: 'Mod+N', icon: 'DocumentText' }),
    always('file.newWorkbook', tr('Workbook'), create('xlsx'), { icon: 'Table' }),
    always('file.newPresentation', tr('Presentation'), create('pptx'), { icon: 'SlideText' }),
    always('file.newText', tr('Text File'), create('text'), { icon: 'Document' }),
    always('file.open', tr('Open…'), () => kestro().request(IPC.chooseFiles, {}), {
      shortcut: 'Mod+O',
      icon: 'FolderOpen',
    }),
    always('file.openAsText', tr('Open as Text…'), () => kestro().request(IPC.chooseFiles, { asText: true })),
    always('file.openOriginal', tr('Open Original…'), () =>
      kestro().request(IPC.chooseFiles, { original: true }),
    ),
    always('file.recoverUnsaved', tr('Recover Unsaved Documents…'), () =>
      kestro().request(IPC.recoverUnsaved, undefined),
    ),
    always(
      'file.versions',
      tr('Browse Version History…'),
      () => kestro().request(IPC.browseVersions, { docId: ready!.document.docId }),
      { enabled: isOffice && ready?.filePath !== null },
    ),
    always('file.passwords', tr('Passwords…'), () => setPassword(workbench), { enabled: isOffice }),
    always('file.save', tr('Save'), async () => void (await workbench.save(ready!.document.docId)), {
      shortcut: 'Mod+S',
      icon: 'Save',
      enabled: isEdited && !ready?.document.readOnly,
    }),
    always(
      'file.saveAs',
      tr('Save As…'),
      async () => void (await workbench.save(ready!.document.docId, { saveAs: true })),
      { shortcut: 'Mod+Shift+S F12', icon: 'SaveEdit', enabled: isEdited },
    ),
    always('file.rename', tr('Rename…'), () => rename(workbench), {
      enabled: ready !== undefined && ready.filePath !== null,
    }),
    always('file.close', tr('Close'), () => workbench.close(tab!.id), {
      shortcut: 'Mod+W Mod+F4',
      enabled: tab !== undefined,
    }),
    always('window.start', tr('Start'), () => workbench.show(null), { icon: 'Home' }),
    always('window.nextTab', tr('Next Document'), () => workbench.showBeside(1), {
      shortcut: 'Mod+Tab Mod+PageDown',
      enabled: tabs.tabs.length > 0,
    }),
    always('window.previousTab', tr('Previous Document'), () => workbench.showBeside(-1), {
      shortcut: 'Mod+Shift+Tab Mod+PageUp',
      enabled: tabs.tabs.length > 0,
    }),
    always(
      'view.zoomIn',
      tr('Zoom In'),
      zoomTo(zoom => zoomSteps.find(step => step > zoom + 0.001)),
      {
        shortcut: 'Mod+Plus Mod+=',
        icon: 'ZoomIn',
        ...zoomable,
      },
    ),
    always(
      'view.zoomOut',
      tr('Zoom Out'),
      zoomTo(zoom => zoomSteps.findLast(step => step < zoom - 0.001)),
      {
        shortcut: 'Mod+-',
        icon: 'ZoomOut',
        ...zoomable,
      },
    ),
    always(
      'view.zoomActual',
      tr('Actual Size'),
      zoomTo(() => 1),
      { shortcut: 'Mod+0', ...zoomable },
    ),
  ];
}

async function rename(workbench: Workbench): Promise<void> {
  const tab = workbench.front();
  if (tab?.phase !== 'ready') return;
  const name = await workbench.questions.askText({
    kind: 'text',
    message: tr('Rename “{name}”', { name: tab.name }),
    text: tab.name,
    buttons: [tr('Rename'), tr('Cancel')],
  });
  if (name && name !== tab.name)
    await kestro().request(IPC.renameDocument, { docId: tab.document.docId, name });
}

/** The next save encrypts the file with the password, or writes it plainly when it was left empty. */
async function setPassword(workbench: Workbench): Promise<void> {
  const tab = workbench.front();
  if (tab?.phase !== 'ready') return;
  const ask = (message: string, detail?: string) =>
    workbench.questions.askText({
      kind: 'password',
      message,
      ...(detail && { detail }),
      buttons: [tr('OK'), tr('Cancel')],
    });
  const password = await ask(
    tr('Password to open “{name}”', { name: tab.name }),
    tr(
      'Leave it empty to open the file without one. A lost password can’t be recovered. Versions kept so far still open as they did.',
    ),
  );
  if (password === undefined) return;
  const again = password ? await ask(tr('Type the password again')) : '';
  if (again === undefined) return;
  if (again !== password) throw new UserFacingError(tr('The two passwords differ. Nothing was changed.'));
  await kestro().request(IPC.setOpenPassword, { docId: tab.document.docId, password });
}
