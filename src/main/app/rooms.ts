// The rooms of the main process, in their order.
import { join } from 'node:path';
import { type Agent, installAgent } from '#main/agent/install-agent.ts';
import { answerOtherDecks } from '#main/decks/answer-other-decks.ts';
import { type Decks, installDecks } from '#main/decks/install-decks.ts';
import { installDevice } from '#main/device/install-device.ts';
import { type Documents, installDocuments } from '#main/documents/install-documents.ts';
import { followWorkbookMemory } from '#main/documents/opening/workbook-memory.ts';
import { DocumentRegistry } from '#main/documents/registry/document-registry.ts';
import type { ApplyDeckEdits } from '#main/documents/saving/saving.ts';
import { type Exports, installExport } from '#main/export/install-export.ts';
import { installSending } from '#main/export/sending/install-sending.ts';
import { sendFile } from '#main/export/sending/send-file.ts';
import { userNameOf } from '#main/files/stores/user-name.ts';
import type { FontCatalog } from '#main/fonts/catalog.ts';
import { installFonts } from '#main/fonts/install.ts';
import type { LiveMenu } from '#main/menu/live-menu.ts';
import { officeThreads } from '#main/office/office-threads.ts';
import { installPictures } from '#main/pages/pictures/install-pictures.ts';
import { compareDecks } from '#main/previews/draw-slides.ts';
import { installPreviews, type Previews } from '#main/previews/install-previews.ts';
import { installSpelling } from '#main/spelling/install-spelling.ts';
import { installTemplates, type Templates } from '#main/templates/install-templates.ts';
import { installUpdates } from '#main/updates/install-updates.ts';
import { deckProperties } from '#pptx/properties/deck-properties.ts';
import type { DeviceBudgets } from '#shared/device-budgets.ts';
import type { Ground, Grounds, Start } from './ground.ts';
import { installMenu } from './install-menu.ts';

export interface Rooms {
  /**
   * A function, so that whoever needs the budgets asks for those of the moment instead of keeping
   * old ones.
   */
  readonly budgets: () => DeviceBudgets;
  readonly memoryMb: number;
  readonly decks: Decks;
  readonly documents: Documents;
  readonly previews: Previews;
  readonly templates: Templates;
  readonly catalog: FontCatalog;
  readonly exports: Exports;
  readonly agent: Agent;
  readonly menu: LiveMenu;
}

/** From the ground up: a room is given those above it, and tells the others through `happened`. */
export function openRooms(start: Start, { ground, menuStates }: Grounds): Rooms {
  const { shell, settings, rendering, built, testing } = start;
  const { dataFolder, messages, workbench, windows } = ground;
  const device = installDevice({
    ...ground,
    memory: shell.memory,
    // Replaces the `windows` that came with `ground`: the device wants the ids, asked anew at each
    // call, and not the object that opens windows.
    windows: () => workbench.ids(),
    softwareRendering: rendering.softwareRendering,
  });
  const { currentBudgets: budgets, memoryMb } = device;
  followWorkbookMemory(device.workbookMemory);
  // Made here and not by a room, because decks and documents are both given it and have to see the
  // same open files.
  const registry = new DocumentRegistry();
  // A function like `region` and `mayFetch` below: the settings are read at each call, so a change
  // counts without a restart.
  const userName = () => userNameOf(settings);
  // Comes before the documents, which need `applyEdits` for presentations. What the decks have to
  // know of open documents they find in the registry.
  const decks = installDecks({ ...ground, registry, userName, budgets, releaseMemory: device.releasePages });
  const applyDeckEdits = decks.applyEdits;
  const documents = installDocuments({
    ...ground,
    registry,
    userName,
    region: () => settings.current.region ?? shell.application.languageTag,
    applyDeckEdits,
    admission: device.admission,
    tabWindows: windows,
  });
  const previews = installPreviews(shell.schemes, dataFolder);
  // Has to wait for three rooms: it takes `unlock` from the documents, the pictures from the
  // previews and the slides from the decks.
  answerOtherDecks({
    ...ground,
    dialogs: shell.dialogs,
    unlock: documents.unlock,
    pictures: previews.pictures,
    slidesOf: decks.slidesOf,
    compare: compareDecks,
  });
  // One path for templates and agent, so that both mean the same folder.
  const templatesFolder = join(shell.application.folder('documents'), 'Templates');
  const firstSlide = (path: string) => previews.address(path);
  const templates = installTemplates({ ...ground, documents, folder: templatesFolder, firstSlide });
  const mayFetch = () => settings.current.fetchFonts;
  const { catalog, threadFonts } = installFonts({ ...ground, schemes: shell.schemes, mayFetch });
  // `officeThreads` is shared by the whole process and not handed from room to room, so its way to
  // the fonts is put in here, as soon as the fonts are installed.
  officeThreads.findFonts = families => threadFonts.filesFor(families);
  const exports = openWaysOut(ground, { budgets, documents, catalog, applyDeckEdits });
  installPictures(messages, documents.uploads.parts);
  installSpelling(ground);
  const agent = installAgent({ ...ground, documents, previews, templatesFolder, built, testing });
  // What comes back is the function that looks for updates; the menu runs it for its item.
  const checkForUpdates = installUpdates({ ...ground, application: shell.application, built });
  // Last, since its items call into documents, templates and updates, which have to exist by now.
  const menu = installMenu(ground, { documents, templates, menuStates, checkForUpdates });
  return { budgets, memoryMb, decks, documents, previews, templates, catalog, exports, agent, menu };
}

/** By which documents leave the application: as other files, on paper, by mail. */
function openWaysOut(
  ground: Ground,
  rooms: Pick<Rooms, 'budgets' | 'documents' | 'catalog'> & { readonly applyDeckEdits: ApplyDeckEdits },
): Exports {
  const { shell, dataFolder, messages, workbench } = ground;
  const { budgets, documents, catalog, applyDeckEdits } = rooms;
  const { registry, uploads } = documents;
  // Used for mail from the export and for sending alike, so both put their copies into the same
  // folder.
  const mailing = { system: shell.system, folder: join(dataFolder, 'sent-copies') };
  const exports = installExport({
    ...ground,
    budgets,
    fonts: catalog,
    // The export sees open documents through these small functions and not through the registry
    // itself. They look it up at each call, so a document closed meanwhile is simply not found.
    isOpen: path => registry.byPath(path) !== undefined,
    fileOf: docId => registry.get(docId)?.filePath,
    given: paths => documents.consent.given(paths),
    propertiesOf: docId => {
      // An unknown id gives undefined. Otherwise the properties are read from the bytes that the
      // registry holds, not from the file on disk.
      const document = registry.get(docId);
      return document && deckProperties(document.bytes);
    },
    // `via` stands after the spread, so that it wins over one that the file may bring along.
    mail: file => sendFile(mailing, { ...file, via: 'mail' }),
  });
  installSending({
    ...mailing,
    messages,
    uploads,
    applyDeckEdits,
    document: docId => registry.get(docId),
    ownerOf: docId => workbench.ownerOf(docId),
  });
  // Just the export is handed on, because its `afterStart` is among the duties after the start;
  // sending needs nothing more once it answers its messages.
  return exports;
}
