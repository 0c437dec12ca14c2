// Answers what pages ask of exports: files in other formats, PDFs, pictures of drawings, and printing.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { AtomicWriteError } from '#main/files/atomic/atomic-write-error.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { FontCatalog } from '#main/fonts/catalog.ts';
import type { Happened } from '#main/windows/happened.ts';
import type { PdfDocumentInfo } from '#painting/pdf/document-info.ts';
import { isScene } from '#painting/scene/scene-check.ts';
import {
  type ExportAnswer,
  exportChannels,
  type PdfPages,
  type PrinterChoice,
} from '#shared/channels/export.ts';
import type { SendAnswer } from '#shared/channels/sending.ts';
import type { DeviceBudgets } from '#shared/device-budgets.ts';
import { failedExportText, textForPerson } from '#shared/text-for-person.ts';
import type { Messages, Shell, WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import type { Scene } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { exportFormats, hasFormat, pictureFormats } from './formats.ts';
import { printFolderPrefix, removeStaleFolders } from './leftovers.ts';
import { Movies } from './movies.ts';
import { type PaintedSource, PdfPainter } from './pdf/paint-pdf.ts';
import { PdfJobs } from './pdf/pdf-jobs.ts';
import { SlidePictures } from './slide-pictures.ts';
import { ExportTargets, refused } from './targets.ts';
import { writeWebPage } from './web-pages.ts';

/**
 * The optional members may be missing. Without `propertiesOf` a PDF carries just the info of its
 * request, without `given` no path is passed on, and without `mail` a PDF to be mailed is painted
 * and then refused.
 */
export interface ExportHost {
  readonly shell: {
    readonly dialogs: Shell['dialogs'];
    readonly printing: Pick<Shell['printing'], 'printers' | 'print'>;
    readonly application: Pick<Shell['application'], 'folder'>;
    readonly clipboard: Pick<Shell['clipboard'], 'addPdf'>;
  };
  /** With the guard before them. */
  readonly messages: Messages;
  readonly happened: Pick<Happened, 'pageLeft' | 'windowClosed' | 'cameToRest'>;
  /**
   * Handed to the painter as a function and not as a value, so that the budgets can be read anew
   * whenever it asks.
   */
  readonly budgets: () => Pick<DeviceBudgets, 'bitmapCacheMb' | 'maxWorkers'>;
  /** The installed fonts, with which PDFs are drawn. */
  readonly fonts?: FontCatalog;
  /** Whether a document tab shows this file. */
  readonly isOpen: (path: string) => boolean;
  readonly fileOf: (docId: string) => string | null | undefined;
  /** The person chose these files: pages may open them without a question. */
  readonly given?: (paths: readonly string[]) => Promise<void>;
  /** What an open document says of itself; its PDF says the same. */
  readonly propertiesOf?: (docId: string) => PdfDocumentInfo | undefined;
  /** Hands a file to the person's mail program. */
  readonly mail?: (file: { readonly name: string; readonly bytes: Uint8Array }) => Promise<SendAnswer>;
}

export interface Exports {
  /** Removes what exports of a crashed application left on disk. */
  afterStart(): Promise<unknown>;
}

/**
 * 512 MiB, or 536,870,912 bytes. Data of exactly this size still passes `bytesOf`; one byte more
 * is refused.
 */
const mostBytes = 512 * 1024 * 1024;
/** Square points. */
const largestPicture = 16_000_000;

/**
 * Registers the handlers over one painter, one PdfJobs and one ExportTargets, which all windows
 * share. Where a file is made in two steps, a first channel reserves it and gives the page a
 * token, and a later one takes the path by that token and a kind, such as 'movie'. The page then
 * writes without naming a path itself.
 */
export function installExport(host: ExportHost): Exports {
  const { shell, messages } = host;
  const data = shell.application.folder('data');
  const painter = new PdfPainter(host.budgets);
  const jobs = new PdfJobs(data, painter, host.fonts);
  const targets = new ExportTargets({
    dialogs: shell.dialogs,
    isOpen: host.isOpen,
    fileOf: host.fileOf,
    folders: {
      documents: shell.application.folder('documents'),
      pictures: shell.application.folder('pictures'),
    },
  });
  // Bound to a window and an id, so that the page can tell the counts of several exports apart.
  const progress = (window: WindowId, id: string) => (done: number, total: number) =>
    messages.send(window, exportChannels.pdfProgress, { id, done, total });
  const painted = (window: WindowId, request: PdfPages) =>
    jobs.paint(window, request, progress(window, request.id));

  messages.answer(exportChannels.exportFile, (question, { window }) =>
    answered(async () => {
      const { format } = question;
      // `hasOwn` and not a plain lookup: a format called 'constructor' would otherwise be found on
      // the object's prototype and pass.
      if (!Object.hasOwn(exportFormats, format)) return refused(tr('This file format cannot be exported.'));
      // Checked before the dialog opens, so that nobody chooses a file for data that is refused
      // anyway.
      const bytes = bytesOf(question.data);
      if (!bytes) return refused(tr('The export is empty or too large.'));
      const title = format === 'pdf' ? tr('Save as PDF') : tr('Export');
      const target = await targets.choose(window, question, [format], title);
      return target.ok ? written(target.filePath, bytes) : target;
    }),
  );

  messages.answer(exportChannels.saveEmbeddedFile, (question, { window }) =>
    answered(async () => {
      const target = await targets.choose(window, question, [], tr('Save Embedded File'));
      return target.ok ? written(target.filePath, question.data) : target;
    }),
  );

  // The last argument is the kind under which the file is reserved. `exportPdf` takes the token
  // with the same 'pdf', so the two have to stay alike.
  messages.answer(exportChannels.choosePdf, (question, { window }) =>
    targets.reserve(window, question, ['pdf'], tr('Save as PDF'), 'pdf'),
  );
  messages.answer(exportChannels.beginPdf, (beginning, { window }) =>
    jobs.begin(window, beginning, progress(window, beginning.id)),
  );
  messages.answer(exportChannels.stagePdfScenes, (piece, { window }) => jobs.stage(window, piece));
  messages.answer(exportChannels.exportPdf, (request, { window }) =>
    answered(async () => {
      // The document is looked up while the token has not been taken yet; keep this order.
      const docId = targets.documentOf(request.token);
      const path = targets.take(request.token, 'pdf');
      if (!path) return refused(tr('No file was chosen for this PDF.'));
      // Later fields win: the request's info replaces, field by field, what the document says of
      // itself. With no document or no `propertiesOf`, spreading undefined adds nothing.
      const info = { ...(docId && host.propertiesOf?.(docId)), ...request.info };
      // The pages are painted before `written` starts, so a painting that fails leaves the chosen
      // file as it was. `given` follows when the file is in place.
      const answer = await written(path, await painted(window, { ...request, info }));
      await host.given?.([path]);
      return answer;
    }),
  );
  messages.answer(exportChannels.mailPdf, ({ docId, name, ...request }, { window }) =>
    answered(async () => {
      const info = { ...host.propertiesOf?.(docId), ...request.info };
      const bytes = await painted(window, { ...request, info });
      const answer = await host.mail?.({ name, bytes });
      // The empty path goes with a PDF that was sent and not saved. `isMade` marks a refusal that
      // comes after painting: the PDF was made, and just the sending failed. When painting throws,
      // `answered` refuses without adding it.
      return answer?.ok
        ? { ok: true, filePath: '' }
        : { ...refused(answer?.error ?? tr('The file can’t be sent.')), isMade: true };
    }),
  );
  messages.answer(exportChannels.cancelPdfExport, (id, { window }) => jobs.cancel(window, id));
  // Preparing and releasing act on the one painter that all windows share, not on a painter of the
  // asking window.
  messages.listen(exportChannels.preparePdfExport, ({ pages }) => painter.prepare(pages));
  messages.listen(exportChannels.leavePdfExport, () => painter.release());

  messages.answer(exportChannels.chooseWebPage, async (question, { window }) => {
    const title = tr('Save as Web Page');
    const target = await targets.reserve(window, question, ['webPage'], title, 'webPage');
    return target.ok ? { ...target, name: targets.nameOf(target.token) } : target;
  });
  messages.answer(exportChannels.writeWebPage, ({ token, ...page }) =>
    answered(async () => {
      const path = targets.take(token, 'webPage');
      return path ? writeWebPage(path, page) : refused(tr('No file was chosen for this page.'));
    }),
  );

  // Movies are collected piece by piece under `data`, one of the two folders that `afterStart`
  // searches for leftovers.
  const movies = new Movies(targets, data);
  messages.answer(exportChannels.chooseMovie, (question, { window }) =>
    targets.reserve(window, question, ['mp4', 'mov'], tr('Save Slides as Movie'), 'movie'),
  );
  messages.answer(exportChannels.writeMovie, (piece, { window }) =>
    answered(() => movies.write(window, piece)),
  );

  messages.answer(exportChannels.printers, () => shell.printing.printers());
  messages.answer(exportChannels.printPages, (request, { window }) =>
    answered(async () => printed(shell.printing, await painted(window, request), request.choice)),
  );

  messages.answer(exportChannels.savePicture, (question, { window }) =>
    targets.reserve(window, question, pictureFormats, tr('Save as Picture'), 'picture'),
  );
  messages.answer(exportChannels.writePicture, request =>
    answered(async () => {
      const path = targets.take(request.token, 'picture');
      if (!path) return refused('Save as Picture... has no file chosen for this picture.');
      // Without a page, the request carries finished bytes, which are written as they are. With
      // one, the scene is painted here.
      if (request.page === undefined) {
        const bytes = bytesOf(request.data);
        return bytes ? written(path, bytes) : refused(tr('The picture is empty or too large.'));
      }
      // The ending of the chosen name decides, in capitals or not: 'plan.SVG' is painted as a
      // picture, 'plan.pdf' as a PDF of one page, and 'plan.png' is refused.
      const isPicture = hasFormat(path, 'svg');
      if (!isPicture && !hasFormat(path, 'pdf')) return refused('Only a PDF is painted from the page.');
      if (!isScene(request.page)) return refused('The picture has no page to save as PDF.');
      return written(
        path,
        await painter.paint(isPicture ? { picture: request.page } : { scenes: [request.page] }),
      );
    }),
  );
  // Given a `picture`, the painter's thread answers with an SVG and not with a PDF.
  const slidePictures = new SlidePictures(targets, picture => painter.paint({ picture }));
  messages.answer(exportChannels.chooseSlidePictures, (question, { window }) =>
    slidePictures.choose(window, question),
  );
  messages.answer(exportChannels.writeSlidePicture, picture => answered(() => slidePictures.write(picture)));
  const copied = (scene: Scene, source: PaintedSource) => {
    // `isScene` comes first, so that the size is read from a real scene. 4000 × 4000 points is
    // exactly the limit and passes; 4000 × 4001 makes 16,004,000 and throws. These channels don't
    // go through `answered`, so the error isn't turned into a refusal here.
    if (!isScene(scene) || scene.width * scene.height > largestPicture) {
      throw new Error('The selection is too large to copy as a picture.');
    }
    return painter.paint(source);
  };
  messages.answer(exportChannels.picturePdf, (scene: Scene) => copied(scene, { scenes: [scene] }));
  messages.answer(exportChannels.pictureDrawing, (scene: Scene) =>
    copied(scene, { picture: scene, hasOutlines: true }),
  );

  // The picture is there already: where no program takes the PDF, nothing is lost.
  messages.answer(exportChannels.offerPdf, pdf =>
    shell.clipboard.addPdf(pdf).catch(error => console.warn('[clipboard] No PDF is offered:', error)),
  );

  // What the page was exporting ends.
  const leave = (window: WindowId) => {
    void jobs.pageLeft(window);
    movies.pageLeft(window);
  };
  host.happened.pageLeft.subscribe(leave);
  // A closed window ends its exports as a page that leaves does. Should both events come for one
  // window, the second finds no movies left to drop.
  host.happened.windowClosed.subscribe(({ window }) => leave(window));

  host.happened.cameToRest.subscribe(() => painter.release());

  return {
    // Movies are collected under `data` and PDFs wait for the printer under the temporary folder,
    // so both are searched. `removeStaleFolders` swallows its own failures, so one folder can't
    // spoil the other.
    afterStart: () => Promise.all([data, tmpdir()].map(folder => removeStaleFolders(folder))),
  };
}

/** What fails is told to the page as an answer, with a reason that a person can read. */
const answered = (work: () => Promise<ExportAnswer>): Promise<ExportAnswer> =>
  work().catch(error => refused(textForPerson(onDisk(error), failedExportText())));

/** A folder that is full or locked is for people to know, whoever met it. */
function onDisk(error: unknown): unknown {
  // Node's file system errors carry both fields, for instance when a folder is missing. An error
  // without a path, such as a refused network connection, passes through unchanged.
  const { syscall, path } = error as NodeJS.ErrnoException;
  return syscall && path ? new AtomicWriteError(path, error, { replacing: false }) : error;
}

function bytesOf(data: unknown): Uint8Array | undefined {
  // Text is measured as UTF-8, so 'é' counts as two bytes. What is neither text nor a Uint8Array
  // gives undefined, as empty data does.
  const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : data;
  return bytes instanceof Uint8Array && bytes.length > 0 && bytes.length <= mostBytes ? bytes : undefined;
}

/**
 * Fails by throwing. Its callers run inside `answered`, which makes a refusal of that.
 */
async function written(filePath: string, bytes: Uint8Array): Promise<ExportAnswer> {
  await writeAtomically(filePath, bytes);
  return { ok: true, filePath };
}

/** The printer reads a file, which goes when it was handed over. */
async function printed(
  printing: Pick<Shell['printing'], 'print'>,
  pdf: Uint8Array,
  choice: PrinterChoice,
): Promise<ExportAnswer> {
  // Made before the `try`, since there is nothing to remove if this fails. Each print gets a
  // folder of its own, so two can run at once under the same file name.
  const folder = await mkdtemp(join(tmpdir(), printFolderPrefix));
  const filePath = join(folder, 'document.pdf');
  try {
    await writeFile(filePath, pdf, { mode: 0o600 });
    // This catches what the printing reports and words it for a person. A failed `writeFile`
    // passes it by and reaches `onDisk` instead.
    await printing.print(filePath, choice).catch(error => {
      const reason = (error as Error).message;
      throw new UserFacingError(tr('The printer didn’t take the pages. {reason}', { reason }));
    });
    return { ok: true, filePath: '' };
  } finally {
    // Runs once the print promise has settled, whichever way. Without the `await` above, the file
    // could vanish while it is still being read.
    await rm(folder, { recursive: true, force: true });
  }
}
