// Commands of the File menu that the page does itself.
import { kestro } from '#bridge/kestro.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import { IPC } from '#shared/channels.ts';
import type { DocumentKind } from '#shared/documents.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { autoSaves, setAutoSave } from './auto-save.ts';
import { expectFileName } from './file-name-ahead.ts';
import { frontTab, type ReadyTab, type TabsState } from './tabs.ts';
import type { Workbench } from './workbench.ts';

export function fileCommands(workbench: Workbench, tabs: TabsState): readonly Command[] {
  const tab = frontTab(tabs);
  const ready = tab?.phase === 'ready' ? tab : undefined;
  return [
    ...newCommands(workbench),
    ...openCommands(ready?.document.docId),
    ...documentCommands(workbench, ready),
    {
      id: 'file.close',
      label: tr('Close'),
      shortcut: 'Mod+W Mod+F4',
      enabled: tab !== undefined,
      run: async () => void (await workbench.close(tab!.id)),
    },
  ];
}

function newCommands(workbench: Workbench): readonly Command[] {
  const create = (kind: DocumentKind) => () => workbench.create(kind);
  return [
    {
      id: 'file.newWord',
      label: tr('Word Document'),
      shortcut: 'Mod+N',
      icon: 'DocumentText',
      enabled: true,
      run: create('docx'),
    },
    { id: 'file.newWorkbook', label: tr('Workbook'), icon: 'Table', enabled: true, run: create('xlsx') },
    {
      id: 'file.newPresentation',
      label: tr('Presentation'),
      icon: 'SlideText',
      enabled: true,
      run: create('pptx'),
    },
    { id: 'file.newText', label: tr('Text File'), icon: 'Document', enabled: true, run: create('text') },
  ];
}

/** The main process asks for the files, beside the document in front, and sends them back to be opened. */
function openCommands(beside: string | undefined): readonly Command[] {
  const choose = (how: { readonly asText?: boolean; readonly original?: boolean }) => () =>
    kestro()
      .request(IPC.chooseFiles, { ...how, beside })
      .finally(expectFileName());
  return [
    {
      id: 'file.open',
      label: tr('Open…'),
      shortcut: 'Mod+O',
      icon: 'FolderOpen',
      enabled: true,
      run: choose({}),
    },
    { id: 'file.openAsText', label: tr('Open as Text…'), enabled: true, run: choose({ asText: true }) },
    { id: 'file.openOriginal', label: tr('Open Original…'), enabled: true, run: choose({ original: true }) },
    {
      id: 'file.recoverUnsaved',
      label: tr('Recover Unsaved Documents…'),
      enabled: true,
      run: () => kestro().request(IPC.recoverUnsaved, undefined),
    },
  ];
}

function documentCommands(workbench: Workbench, tab: ReadyTab | undefined): readonly Command[] {
  const docId = tab?.document.docId ?? '';
  const isOffice = tab !== undefined && ['docx', 'xlsx', 'pptx'].includes(tab.document.kind);
  const isEdited = isOffice || tab?.document.kind === 'text';
  const hasFile = tab !== undefined && tab.filePath !== null;
  const save = async (saveAs: boolean) => void (await workbench.save(docId, { saveAs }));
  return [
    {
      id: 'file.save',
      label: tr('Save'),
      shortcut: 'Mod+S',
      icon: 'Save',
      enabled: isEdited && !tab?.document.readOnly,
      run: () => save(false),
    },
    {
      id: 'file.autoSave',
      label: tr('AutoSave'),
      icon: 'SaveSync',
      enabled: true,
      checked: autoSaves.state(),
      run: () => setAutoSave(!autoSaves.state()),
    },
    {
      id: 'file.saveAs',
      label: tr('Save As…'),
      shortcut: 'Mod+Shift+S F12',
      icon: 'SaveEdit',
      enabled: isEdited,
      run: () => save(true),
    },
    {
      id: 'file.rename',
      label: tr('Rename…'),
      enabled: hasFile,
      run: () => rename(workbench),
    },
    {
      id: 'file.versions',
      label: tr('Browse Version History…'),
      enabled: isOffice && hasFile,
      run: () => kestro().request(IPC.browseVersions, { docId }),
    },
    { id: 'file.send', label: tr('Send…'), icon: 'Mail', enabled: isOffice, run: () => send(tab!) },
    { id: 'file.passwords', label: tr('Passwords…'), enabled: isOffice, run: () => setPassword(workbench) },
  ];
}

/** A copy of the document as it stands, unsaved work included. */
async function send({ view, document }: ReadyTab): Promise<void> {
  const { docId, name } = document;
  const { bytes, operations } = await view.save();
  const answer = await kestro().sendCopy({ docId, name, via: 'mail', bytes, operations });
  if (!answer.ok) throw new UserFacingError(answer.error);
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
