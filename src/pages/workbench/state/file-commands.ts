// Commands of the File menu that the page does itself.

import { kestro } from '#bridge/kestro.ts';
import { type CommandTable, commandTable } from '#pages/shared/commands/command-table.ts';
import { changeSettings, setting } from '#pages/shared/settings/settings.ts';
import { say } from '#pages/shared/surface/say.ts';
import { IPC } from '#shared/channels.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';
import { UserFacingError } from '#types/errors.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { expectFileName } from './file-name-ahead.ts';
import { passwordCommands } from './password-commands.ts';
import type { ReadyTab } from './tabs.ts';
import type { Workbench } from './workbench.ts';

/**
 * The kind does double duty: it is what `create` gets, and what `createAnother` compares with the
 * document in front. The first entry becomes part of a command's name, so `newWord` is reached as
 * `file.newWord`.
 */
const kinds: readonly (readonly [id: string, label: string, kind: DocumentKind, icon: string])[] = [
  ['newWord', tr('Word Document'), 'docx', 'DocumentText'],
  ['newWorkbook', tr('Workbook'), 'xlsx', 'Table'],
  ['newPresentation', tr('Presentation'), 'pptx', 'SlideText'],
  ['newText', tr('Text File'), 'text', 'Document'],
];

/** Who is at a workbook wants another one. */
function createAnother(workbench: Workbench): Promise<void> {
  // With a workbook in front, `front` is `xlsx`, the second row matches and another workbook is
  // created. With no tab in front, or one whose kind isn't in the table, nothing matches and a
  // `docx` is created.
  const front = workbench.front()?.kind;
  return workbench.create(kinds.find(([, , kind]) => kind === front)?.[2] ?? 'docx');
}

const newCommands = commandTable(
  (workbench: Workbench) => ({ workbench }),
  [
    {
      id: 'file.new',
      label: tr('New'),
      icon: 'DocumentAdd',
      shortcut: 'Mod+N',
      run: ({ workbench }) => createAnother(workbench),
    },
    ...kinds.map(([id, label, kind, icon]) => ({
      id: `file.${id}`,
      label,
      icon,
      run: ({ workbench }: { readonly workbench: Workbench }) => workbench.create(kind),
    })),
  ],
);

/** The document in front once it is read. */
function readyTab(workbench: Workbench): ReadyTab | undefined {
  // Tabs in other phases count as none here. The check on `phase` also narrows the type, so
  // callers may read `document` and `view` without checking again.
  const tab = workbench.front();
  return tab?.phase === 'ready' ? tab : undefined;
}

/** The main process asks for the files, beside the document in front, and sends them back to be opened. */
const chooses =
  (how: { readonly asText?: boolean; readonly original?: boolean } = {}) =>
  ({ tab }: { readonly tab?: ReadyTab }) =>
    kestro()
      .request(IPC.chooseFiles, { ...how, beside: tab?.document.docId })
      .finally(expectFileName());

const openCommands = commandTable(
  (workbench: Workbench) => ({ tab: readyTab(workbench) }),
  [
    { id: 'file.open', label: tr('Open…'), icon: 'FolderOpen', shortcut: 'Mod+O Mod+F12', run: chooses() },
    { id: 'file.openAsText', label: tr('Open as Text…'), run: chooses({ asText: true }) },
    { id: 'file.openOriginal', label: tr('Open Original…'), run: chooses({ original: true }) },
    {
      id: 'file.newFromTemplate',
      label: tr('New from Template…'),
      icon: 'DocumentAdd',
      // `expectFileName()` runs as soon as the request has gone out, so keys wait from then on.
      // Only the function it returns is left to `finally`, which ends the waiting whether the
      // request succeeds or fails.
      run: () => kestro().request(IPC.browseTemplates, undefined).finally(expectFileName()),
    },
    {
      id: 'file.recoverUnsaved',
      label: tr('Recover Unsaved Documents…'),
      // Keys aren't held back here, unlike with the commands above.
      run: () => kestro().request(IPC.recoverUnsaved, undefined),
    },
    {
      id: 'file.autoSave',
      label: tr('AutoSave'),
      icon: 'SaveSync',
      now: () => ({ checked: setting('autoSave') }),
      // The setting is read again at the moment of the run, so the command turns round what holds
      // then, not what the menu last drew.
      run: () => changeSettings({ autoSave: !setting('autoSave') }),
    },
  ],
);

/**
 * What the commands below know of the document in front. `enabled` is for Office documents alone,
 * while `isEdited` takes in text files, too. A new Word document without a file has `enabled` and
 * `isEdited` true and `hasFile` false, so it can be saved but not renamed. Without a ready tab
 * `docId` is empty and all three are false.
 */
function documentFacts(workbench: Workbench) {
  const tab = readyTab(workbench);
  const enabled = tab !== undefined && isOffice(tab.document.kind);
  return {
    workbench,
    tab,
    docId: tab?.document.docId ?? '',
    isEdited: enabled || tab?.document.kind === 'text',
    hasFile: tab !== undefined && tab.filePath !== null,
    enabled,
  };
}

/**
 * Gives the `run` of Save and of Save As. Any result other than `saved` is passed over in silence;
 * a failure of `save` goes on to whoever ran the command.
 */
const saves =
  (saveAs: boolean) =>
  async ({ workbench, docId }: ReturnType<typeof documentFacts>): Promise<void> => {
    // Others see how the mark of unsaved changes goes.
    if ((await workbench.save(docId, { saveAs })) === 'saved') say(tr('Saved'));
  };

const documentCommands = commandTable(documentFacts, [
  {
    id: 'file.save',
    label: tr('Save'),
    icon: 'Save',
    shortcut: 'Mod+S Shift+F12',
    // A read-only document can't be saved over its own file, but Save As below doesn't ask about
    // `readOnly` and stays open to it.
    now: ({ tab, isEdited }) => ({ enabled: isEdited && !tab?.document.readOnly }),
    run: saves(false),
  },
  {
    id: 'file.saveAs',
    label: tr('Save As…'),
    icon: 'SaveEdit',
    shortcut: 'Mod+Shift+S F12',
    now: ({ isEdited }) => ({ enabled: isEdited }),
    run: saves(true),
  },
  {
    id: 'file.saveTemplate',
    label: tr('Save as Template…'),
    // Needs a ready tab in front: the `!` checks nothing at run time, and `saveTemplate` takes the
    // tab apart at once. The same goes for `file.send`.
    run: ({ workbench, tab }) => saveTemplate(workbench, tab!),
  },
  {
    id: 'file.rename',
    label: tr('Rename…'),
    // The kind isn't asked, so a text file that has a path can be renamed as well.
    now: ({ hasFile }) => ({ enabled: hasFile }),
    run: ({ workbench }) => rename(workbench),
  },
  {
    id: 'file.versions',
    label: tr('Browse Version History…'),
    // Both are needed: a text file has no history here, nor has an Office document without a file.
    now: ({ enabled, hasFile }) => ({ enabled: enabled && hasFile }),
    run: ({ docId }) => kestro().request(IPC.browseVersions, { docId }),
  },
  { id: 'file.send', label: tr('Send…'), icon: 'Mail', run: ({ workbench, tab }) => send(workbench, tab!) },
]);

/**
 * These facts take the front tab in whatever phase it is, not through `readyTab`, so a tab whose
 * document isn't read yet can be closed, too.
 */
const closeCommands = commandTable(
  (workbench: Workbench) => ({ workbench, tab: workbench.front(), enabled: workbench.front() !== undefined }),
  [
    {
      id: 'file.close',
      label: tr('Close'),
      shortcut: 'Mod+W Mod+F4',
      run: async ({ workbench, tab }) => void (await workbench.close(tab!.id)),
    },
  ],
);

export const fileTables: readonly CommandTable<Workbench>[] = [
  newCommands,
  openCommands,
  documentCommands,
  passwordCommands,
  closeCommands,
];

/** The document stays as it is, unsaved work included. */
async function saveTemplate(workbench: Workbench, { view, document: { docId } }: ReadyTab): Promise<void> {
  // The copy brings its `editGeneration` along. That number, not the one at the end, goes to
  // `noteInTemplate`, so edits made while the template was being written don't count as part of
  // it.
  const work = await view.copy();
  const copy = await kestro().copyOf({ docId, ...work });
  const isKept = await kestro().request(IPC.saveTemplate, copy);
  if (isKept) workbench.noteInTemplate(docId, work.editGeneration);
}

/** A copy of the document as it stands, unsaved work included, or a PDF of it. */
async function send(workbench: Workbench, { view, document }: ReadyTab): Promise<void> {
  const { docId, name, hasOpenPassword } = document;
  // The answer is the place of the button: 0 sends the document, 1 the PDF, 2 cancels. Escape
  // gives the last place, so Cancel must stay at the end.
  const choice = await workbench.questions.ask({
    message: tr('Send “{name}” by mail', { name }),
    detail: hasOpenPassword
      ? tr('The document keeps its password. The PDF has none: everyone who gets it can read it.')
      : tr('Whoever gets the document can edit it. A PDF is there to be read.'),
    buttons: [tr('Send Document'), tr('Send as PDF…'), tr('Cancel')],
    isExpected: true,
  });
  if (choice === 1) return workbench.runCommand('file.sendPdf');
  if (choice !== 0) return;
  // The bytes are fetched only after the choice, so nothing is written out for someone who cancels
  // or wants the PDF.
  const { bytes, file, operations } = await view.save();
  const answer = await kestro().sendCopy({ docId, name, via: 'mail', bytes, file, operations });
  if (!answer.ok) throw new UserFacingError(answer.error);
}

async function rename(workbench: Workbench): Promise<void> {
  // The tab is held from before the question, so the new name goes to the document that was in
  // front then, even if another has come forward meanwhile.
  const tab = workbench.front();
  if (tab?.phase !== 'ready') return;
  const name = await workbench.questions.askText({
    kind: 'text',
    message: tr('Rename “{name}”', { name: tab.name }),
    text: tab.name,
    buttons: [tr('Rename'), tr('Cancel')],
  });
  // Cancel gives `undefined` and an emptied field gives an empty text; neither reaches the main
  // process, nor does a name left as it was.
  if (name && name !== tab.name)
    await kestro().request(IPC.renameDocument, { docId: tab.document.docId, name });
}
