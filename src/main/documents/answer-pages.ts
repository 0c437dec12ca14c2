// Answers pages about the documents that they show: opening, saving, closing, names, passwords and versions.
import { takeSavedContent } from '#main/pages/messages/upload-stores.ts';
import type { QuestionOf } from '#shared/channels/channel.ts';
import { IPC } from '#shared/channels.ts';
import type { WindowId } from '#shell/shell.ts';
import { isOffice } from '#types/office-kind.ts';
import { saveWordDesignDefaults } from './blanks/design-defaults.ts';
import { savePptxGridDefaults } from './blanks/grid-defaults.ts';
import type { Closing } from './closing/closing.ts';
import type { DocumentRooms, DocumentsHost } from './document-rooms.ts';
import { keepSteps, moveDocument, takeStep } from './moving/moving.ts';
import { lastingDamage } from './opening/damaged-parts.ts';
import { newDocument } from './opening/new-document.ts';
import { setModifyPassword, setOpenPassword } from './passwords/open-password.ts';
import { closeDocument, closeWithTab, type Desk, shownIn } from './registry/desk.ts';
import { type DocumentRecord, noteEdit } from './registry/document-record.ts';
import { renameDocument } from './renaming/renaming.ts';
import { browseVersionHistory, openVersionOf, showOwnVersion } from './versions/version-history.ts';
import type { Versions } from './versions/versions.ts';

/**
 * Gives each channel its handler. Those set with answer send back what they return or resolve to,
 * while those set with listen only take the message. The window is read from the second argument,
 * not from the request, so checks of who shows a document rest on where the message came from, not
 * on what the page says.
 */
export function answerPages(
  { messages, dataFolder, tabWindows, applyDeckEdits }: DocumentsHost,
  rooms: DocumentRooms,
): void {
  const { desk, uploads, recent, opening, held, saving, saveAll, closing, recovery, fileChanges, prompts } =
    rooms;
  const { versions, copies } = rooms;
  const { registry, checks, workbench } = desk;

  messages.answer(IPC.chooseFiles, (request, { window }) => opening.choose(request, window));
  messages.answer(IPC.openDocument, (request, { window }) => opening.open(request, window));
  messages.answer(IPC.newDocument, ({ kind }, { window }) => opening.openNew(kind, window));
  messages.answer(IPC.openMade, async ({ name, bytes, beside }, { window }) => {
    const initial = { name, bytes, ...(beside && { sourcePath: beside }) };
    // The ending decides, whatever its case: "Plan.XLSX" makes a workbook and "talk.pptx" a
    // presentation. Any other name, such as "notes.txt" or one without an ending, is taken as
    // docx.
    const kind = (['xlsx', 'pptx'] as const).find(each => name.toLowerCase().endsWith(`.${each}`)) ?? 'docx';
    const doc = await newDocument(kind, 0, () => bytes, initial);
    await opening.openMade(doc, window);
  });
  messages.answer(IPC.openHeld, (request, { window }) => {
    shownIn(desk, window, request.holder.docId);
    return held.open(request, opening, window);
  });
  messages.answer(IPC.takeHeld, async ({ docId }, { window }) => {
    const documents = held.elsewhere(docId, window);
    const windows = documents.map(doc => workbench.ownerOf(doc.docId));
    // Waits for the windows' last edits before looking at dirty below, since an edit told
    // meanwhile can still set it. A document that no window shows is left out of the wait, but is
    // still saved when dirty.
    await closing.lastEdits.known(windows.filter(shownBy => shownBy !== undefined));
    for (const doc of documents) if (doc.dirty) await saving.saveDocument(doc);
    // Gives the held objects of the documents found above. A document without a holder adds
    // nothing to the list.
    return documents.flatMap(({ heldBy }) => heldBy?.object ?? []);
  });
  messages.answer(IPC.leaveHeld, ({ docId, objects }, { window }) => {
    // Closes just the named objects. One with unsaved work stays open even when it is named.
    for (const { docId: id, dirty, heldBy } of held.elsewhere(docId, window))
      if (!dirty && heldBy && objects.includes(heldBy.object)) closeWithTab(desk, id);
  });
  messages.listen(IPC.heldTaken, ({ requestId, error }, { window }) => held.taken(requestId, error, window));
  // The content is handed over as a function, so it is taken out of the uploads when saving asks
  // for it, not when the message arrives.
  messages.answer(IPC.saveBytes, (request, { window }) =>
    saving.save(request, () => takeSavedContent(uploads, request), window),
  );
  messages.listen(IPC.giveUpSave, ({ docId }, { window }) => {
    // A window that no longer shows the document can't stop a save that another one now waits for.
    if (workbench.ownerOf(docId) === window) saving.giveUp(docId);
  });
  messages.listen(IPC.menuSaved, ({ docId, answer }, { window }) =>
    saving.waiters.answer(docId, answer, window),
  );
  messages.answer(IPC.edited, (edit, { window }) => noteEdited(desk, edit, window));
  messages.answer(IPC.closeDocument, async ({ docId }, { window }) => {
    const closed = await closeTab(desk, closing, docId, window);
    // What lay in it has no place to be saved to. Unsaved work stays with the person.
    const settled = closed ? held.elsewhere(docId, window).filter(({ dirty }) => !dirty) : [];
    // When the person keeps the tab, settled is empty and nothing held is closed. With three held
    // documents, one of them dirty, two go and the dirty one stays.
    for (const doc of settled) closeWithTab(desk, doc.docId);
    return { closed };
  });
  messages.listen(IPC.editsTold, (told, { window }) => closing.lastEdits.told(told, window));
  messages.listen(IPC.modelReady, ({ docId, revision, fullyResident }) => {
    registry.modelReady(docId, revision, fullyResident);
    const doc = registry.get(docId);
    // The document may have been closed while its editor was still being made.
    if (!doc) return;
    // Another program saved while the editor was being made.
    if (doc.revision > revision) return void fileChanges.tellReloaded(doc).catch(console.error);
    // Reached only when the editor has the newest revision. A page reporting revision 4 of a
    // document now at 5 is told to reload above, and these steps are skipped for that message.
    checks.forgetReload(docId);
    copies.read(docId);
    void tellDamage(desk, versions, doc);
  });
  messages.answer(IPC.saveAll, () => saveAll.run());
  // Shared by the three handlers below. A window that has no slot counts as slot 1 when a moved
  // document is placed.
  const moving = {
    windows: tabWindows,
    uploads,
    saving,
    applyDeckEdits,
    content: (doc: DocumentRecord) => opening.content(doc),
    placed: (docId: string, window: WindowId) => void copies.placed(docId, workbench.slotOf(window) ?? 1),
  };
  messages.answer(IPC.moveDocument, (request, { window }) => moveDocument(desk, moving, request, window));
  messages.answer(IPC.takeStep, (request, { window }) => takeStep(desk, moving, request, window));
  messages.answer(IPC.keepSteps, (request, { window }) => keepSteps(desk, moving, request, window));
  messages.answer(IPC.renameDocument, async ({ docId, name }, { window }) => ({
    filePath: await renameDocument(desk, shownIn(desk, window, docId), name),
  }));
  messages.answer(IPC.resolveConflict, async ({ docId, keep }, { window }) => {
    const doc = shownIn(desk, window, docId);
    // Taking the file's content is awaited, so the page has its answer only after that is done.
    // Any value other than 'theirs' keeps the person's own work.
    if (keep === 'theirs') await fileChanges.takeTheirs(doc);
    else fileChanges.keepMine(doc);
  });
  messages.answer(IPC.setOpenPassword, ({ docId, password }, { window }) =>
    setOpenPassword(desk, shownIn(desk, window, docId), password),
  );
  messages.answer(IPC.setModifyPassword, ({ docId, password }, { window }) =>
    setModifyPassword(desk, shownIn(desk, window, docId), password),
  );
  messages.listen(IPC.passwordPromptReply, ({ requestId, password }, { window }) =>
    prompts.receivePassword(requestId, password, window),
  );
  messages.answer(IPC.saveTheme, async ({ slide = 0, ...copy }, { window }) => {
    const doc = shownIn(desk, window, copy.docId);
    const { saveTheme } = await import('./saving/save-theme.ts');
    // The arguments are worked out from the inside: the page's content is taken first, then turned
    // into the edited bytes, and the theme is saved from those. Without a slide in the request,
    // the first one, 0, is meant.
    await saveTheme(desk, doc, await saving.editedBytes(doc, takeSavedContent(uploads, copy)), slide);
  });
  // The page's value goes on as it came: both functions check its shape and throw, which fails the
  // request. A grid spacing of 0, or above 1,828,800, is refused that way.
  messages.answer(IPC.setGridDefaults, grid => savePptxGridDefaults(grid, dataFolder));
  messages.answer(IPC.setDesignDefaults, design => saveWordDesignDefaults(design, dataFolder));
  messages.answer(IPC.hasVersions, ({ path }) => versions.has(path));
  messages.answer(IPC.openVersion, ({ path }, { window }) =>
    openVersionOf(desk, path, window, { versions, opening, prompts }),
  );
  messages.answer(IPC.browseVersions, ({ docId }, { window }) =>
    browseVersionHistory(desk, shownIn(desk, window, docId), { versions, opening, fileChanges, prompts }),
  );
  messages.answer(IPC.showOwnVersion, ({ docId }, { window }) =>
    showOwnVersion(shownIn(desk, window, docId), window, { versions, opening, prompts }),
  );
  messages.answer(IPC.autoRecover, (work, { window }) => {
    // Answers false before any content is taken from the uploads.
    if (workbench.ownerOf(work.docId) !== window) return false;
    const { docId, editGeneration, isTyping } = work;
    return recovery.keep(
      docId,
      editGeneration,
      takeSavedContent(uploads, work, uploads.autoRecover),
      isTyping,
    );
  });
  messages.answer(IPC.recoverLeftovers, (_, { window }) => recovery.recoverLeftovers(window));
  messages.answer(IPC.recoverUnsaved, (_, { window }) => recovery.recoverUnsavedDocuments(window));
  messages.listen(IPC.dismissRecovery, (_, { window }) => recovery.dismiss(window));
  messages.answer(IPC.recentDocuments, () => recent.shown());
  messages.answer(IPC.setRecentPinned, ({ path, pinned }) => recent.setPinned(path, pinned));
}

function noteEdited(desk: Desk, edit: QuestionOf<typeof IPC.edited>, window: WindowId): void {
  const { registry, checks, workbench, senders, happened } = desk;
  const { docId, editGeneration, unsaved, revision } = edit;
  const doc = registry.get(docId);
  if (!doc || workbench.ownerOf(docId) !== window) return;
  // A page that has just shown one reload, without work of its own, goes on to the next.
  const crossed = unsaved && revision !== undefined && checks.crossedReload(doc, revision);
  // Read before noteEdit, which can change the flag; the comparison below needs the old value.
  const before = doc.dirty;
  noteEdit(doc, editGeneration, unsaved);
  const byAgent = crossed && registry.agentWrites.isSource(doc);
  // Sent before the early return below, because a conflict matters even when the document was
  // dirty already.
  if (crossed) senders.sendDocumentEvent({ event: 'conflict', docId, byAgent });
  // Another edit to a dirty document ends here. From clean to dirty only unsavedChanged follows;
  // from dirty to clean workSettled comes first, then unsavedChanged.
  if (doc.dirty === before) return;
  if (!doc.dirty) happened.workSettled.emit({ docId });
  happened.unsavedChanged.emit();
}

/** Whether the tab may go; a person may want to keep it. */
async function closeTab(desk: Desk, closing: Closing, docId: string, window: WindowId): Promise<boolean> {
  const doc = desk.registry.get(docId);
  // True without closing anything: a document that is gone, or is shown by another window, is no
  // reason to keep this page's tab.
  if (!doc || desk.workbench.ownerOf(docId) !== window) return true;
  const answer = await closing.confirmCloseDocument(doc);
  // Typed on while the save ran: the tab stays, with what was typed.
  const closed = answer === 'discard' || (answer === 'saved' && !doc.dirty);
  if (closed) {
    closeDocument(desk, docId);
    // Sent whatever the dirty flag says, because discarded work is settled too, though no edit
    // message reported it as clean.
    desk.happened.workSettled.emit({ docId });
  }
  return closed;
}

/** A damaged document opens as far as it can be read: the person hears that it may not be what was saved. */
async function tellDamage(
  { registry, senders }: Desk,
  versions: Versions,
  doc: DocumentRecord,
): Promise<void> {
  // Taken before the first await, so the check is of the bytes as they were when the editor became
  // ready.
  const { docId, bytes, fileBytes, kind, filePath } = doc;
  if (filePath === null || !isOffice(kind)) return;
  // A file without a byte is a new one, unless there was something in it before.
  const isEmptied = fileBytes?.length === 0 && (await versions.has(filePath));
  doc.hasDamagedParts = (await lastingDamage(kind, bytes)).length > 0;
  // The document can be closed or replaced during the awaits above, hence the check that the
  // registry still holds this record. An emptied file is told even when no damaged part was found.
  if ((isEmptied || doc.hasDamagedParts) && registry.holds(doc))
    senders.sendDocumentEvent({ event: 'damaged', docId });
}
