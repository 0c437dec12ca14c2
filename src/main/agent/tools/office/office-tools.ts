// The tools with which an agent reads and edits Word documents, workbooks and presentations, and looks at slides.
import { access } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import { z } from 'zod';
import { asLastSaved } from '#main/agent/guard/as-last-saved.ts';
import { assertWritable } from '#main/agent/guard/assert-writable.ts';
import type { CheckedWrite } from '#main/agent/guard/checked-write.ts';
import { readablePath } from '#main/agent/guard/readable-path.ts';
import { drawingForModel } from '#main/agent/models/picture-for-model.ts';
import type { CallOrder } from '#main/agent/tools/contract/in-order.ts';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { askAboutFetched } from '#main/agent/tools/links/ask-about-fetched.ts';
import { isAttachedPath } from '#main/agent/turns/attachments.ts';
import type { AgentFiles } from '#main/documents/file-changes/agent-files.ts';
import { freePath } from '#main/files/free-path.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import type { DescribedEdits, EditJob, Writer } from '#main/office/office-jobs.ts';
import type { OfficeThreads } from '#main/office/office-threads.ts';
import { pictureWidth, type SlidePictures } from '#main/previews/slide-pictures.ts';
import type { ToolResult } from '#main/servers/connections/external-tool.ts';
import { withPictures } from '#objects/placed/picture-record.ts';
import { extensionOf, fileTypeOf } from '#shared/documents/file-kind.ts';
import type { FileType } from '#shared/documents/file-types.ts';
import { ActionableError } from '#types/errors.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { namedWorkbooks } from '#xlsx/editor/named-workbooks.ts';
import { searchSourcesTool } from './search-sources.ts';

/**
 * What the tools need from the app around them. An edit goes through nearly all of it: order tells
 * whether its numbers still hold, files reads the package, threads does the work on the bytes,
 * writer names who edits, and write puts the result on the disk. Reading needs only files and
 * threads, and a preview takes files and pictures.
 */
export interface OfficeHost {
  readonly threads: Pick<OfficeThreads, 'run'>;
  readonly files: Pick<AgentFiles, 'readPackage' | 'assertModifiable'>;
  /** Of presentations as they lie on the disk; a second look draws nothing. */
  readonly pictures: Pick<SlidePictures, 'slides'>;
  readonly write: CheckedWrite;
  readonly order: CallOrder;
  readonly writer: () => Writer;
  /** What the edit tools can be asked for. */
  readonly edits: DescribedEdits;
}

const projectPath = z.string().describe('The path in the project, such as reports/q3.docx');
/**
 * Upper bound for one call, checked by the schema before any file is opened.
 */
const mostEdits = 200;
/**
 * Also passed to askAboutFetched, so that what is asked there carries the same tool name that the
 * model called.
 */
const editTools = {
  docx: 'edit_word_document',
  xlsx: 'edit_excel_workbook',
  pptx: 'edit_presentation',
} as const;

/**
 * Builds the tools for one context. The map of moved numbers lives in this closure, so the three
 * edit tools share it, and another call of officeTools starts with an empty one.
 */
export function officeTools(context: AgentToolContext, host: OfficeHost): readonly ToolDefinition[] {
  // Checks only that each entry is an object with a text under its key, and lets its other fields
  // through as they are. Word and workbook edits have their kind in op, presentation edits in
  // type.
  const list = (description: string, key: 'op' | 'type') =>
    z
      .array(z.looseObject({ [key]: z.string() }))
      .min(1)
      .max(mostEdits)
      .describe(description);
  /** After which of the turn's calls the numbers in a file were others. */
  const moved = new Map<string, number>();
  // Shared by the three edit tools. It refuses an edit whose numbers were taken from a state of
  // the file that an earlier call has since changed.
  const edit = (kind: OfficeKind, path: string, edits: readonly unknown[]) => {
    // A path that no edit has moved counts as 0 and passes. If an edit ended while order.ended was
    // 3, the map holds 4: a call with order.known at 3 is refused, one with 4 goes on.
    if ((moved.get(path) ?? 0) > host.order.known)
      return answered(() => Promise.reject(new Error(movedMeanwhile(path))));
    // The map is written only after editFile has resolved, so an edit that fails leaves the
    // numbers of the file as valid as they were.
    return answered(async () => {
      const { text, isMoved } = await editFile(context, host, kind, path, edits);
      if (isMoved) moved.set(path, host.order.ended + 1);
      return ok(text);
    });
  };
  const readOnly = { annotations: { readOnlyHint: true } };
  return [
    tool(
      'read_office_file',
      'Reads a Word document, workbook, presentation or PDF file as text. Its paragraph numbers, cell addresses, slide indexes and shape ids are those that the edit tools take. Of a large sheet it shows the first cells: excel.values in run_script gives all.',
      {
        path: projectPath,
        geometry: z.boolean().optional().describe('Presentations: also where each shape lies, in points'),
        from: z
          .int()
          .min(0)
          .optional()
          .describe('Long Word documents and presentations: the first paragraph or slideIndex to read'),
        pages: z.string().optional().describe('PDF files: the pages to read, such as 2-5,9'),
      },
      input => answered(async () => ok(await readOffice(context, host, input))),
      readOnly,
    ),
    tool(
      editTools.docx,
      described(
        'Edits a Word document and saves it. All edits are done in order, or none, so each number counts in the document as the edits above have left it.',
        host.edits.docx,
      ),
      { path: projectPath, edits: list('Edits, each with its kind in “op”', 'op') },
      ({ path, edits }) => edit('docx', path, edits),
    ),
    tool(
      editTools.xlsx,
      described(
        'Edits a workbook and saves it. All operations are done in order, or none, so each address counts in the workbook as those above have left it.',
        host.edits.xlsx,
      ),
      { path: projectPath, operations: list('Operations, each with its kind in “op”', 'op') },
      ({ path, operations }) => edit('xlsx', path, operations),
    ),
    tool(
      editTools.pptx,
      described(
        'Edits a presentation and saves it. All operations are done in order, or none, so each index counts in the presentation as those above have left it.',
        host.edits.pptx,
      ),
      { path: projectPath, operations: list('Operations, each with its kind in “type”', 'type') },
      ({ path, operations }) => edit('pptx', path, operations),
    ),
    searchSourcesTool(context),
    tool(
      'preview_document',
      'Shows slides of a presentation as pictures. Look at them after you have changed how slides look.',
      {
        path: projectPath,
        slides: z.array(z.int().min(0)).optional().describe('Slide indexes, from 0; else the first twelve'),
      },
      ({ path, slides }) => answered(() => preview(context, host, path, slides)),
      readOnly,
    ),
  ] as unknown as readonly ToolDefinition[];
}

/**
 * Says that nothing was changed, which holds because the refusal comes before editFile is called.
 */
const movedMeanwhile = (path: string) =>
  `${path} was edited by another call that you asked for together with this one, and its numbers have moved. See that call's answer, then ask again. Nothing was changed.`;

/**
 * Puts each described edit on a line of its own below the purpose, so the model reads the kinds it
 * may use in the tool's description.
 */
const described = (purpose: string, edits: readonly string[]) => [purpose, ...edits].join('\n');

/**
 * Turns a rejection into a failed result, so that the model gets an answer instead of the call
 * breaking off. It catches rejections only: work has to be async or return a promise, since an
 * error thrown before there is a promise would pass by.
 */
const answered = (work: () => Promise<ToolResult>): Promise<ToolResult> => work().catch(fail);

/** One line for each element. */
const numbered = (lines: readonly string[]): string => lines.join('\n');

/**
 * Words for messages about a kind: one is for a path of the wrong type, several and command for a
 * file that does not exist.
 */
interface KindNames {
  readonly one: string;
  readonly several: string;
  /** The window's command for a new one. */
  readonly command: string;
}
/**
 * Its keys also decide what readOffice takes: a file type whose kind is not among them is refused
 * there.
 */
const kindNames: Readonly<Record<OfficeKind, KindNames>> = {
  docx: { one: 'a Word document (.docx)', several: 'documents', command: 'file.newWord' },
  xlsx: { one: 'a workbook (.xlsx)', several: 'workbooks', command: 'file.newWorkbook' },
  pptx: { one: 'a presentation (.pptx)', several: 'presentations', command: 'file.newPresentation' },
};
/** Older formats are only read. */
const isEdited = ({ isOlder, isTemplate, text }: FileType) => !isOlder && !isTemplate && !text;
/** Templates are looked at before something is made from them. */
const isRead = ({ text }: FileType) => !text;

/**
 * Resolves a path for one kind of file, or throws. The takes argument narrows it further: by
 * default older formats, templates and text types are refused, while preview passes isRead and so
 * can show a template that editFile would turn down.
 */
async function pathOf(
  context: AgentToolContext,
  path: string,
  kind: OfficeKind,
  takes = isEdited,
): Promise<string> {
  // Comes before the check of the type, so a path that may not be read fails for that reason
  // first.
  const absolute = await readablePath(context, path);
  const type = fileTypeOf(path);
  if (type?.kind === kind && takes(type)) return absolute;
  throw new Error(`${path} is not ${kindNames[kind].one}.`);
}

interface ReadInput {
  readonly path: string;
  readonly geometry?: boolean | undefined;
  readonly from?: number | undefined;
  readonly pages?: string | undefined;
}

/**
 * Reads a file as text in a thread. PDF files take a path of their own: their bytes are read
 * directly, only pages matters to them, and nothing is noted as seen. For the other files geometry
 * and from count, and pages is ignored.
 */
async function readOffice(context: AgentToolContext, host: OfficeHost, input: ReadInput): Promise<string> {
  const { path, geometry = false, from = 0, pages } = input;
  const absolute = await readablePath(context, path);
  const { signal } = context;
  if (extensionOf(path) === 'pdf') {
    const job = {
      ask: 'read',
      kind: 'pdf',
      bytes: await readBytes(absolute),
      ...(pages && { pages }),
    } as const;
    return numbered((await host.threads.run(job, signal)).lines);
  }
  const type = fileTypeOf(path);
  // The test against kindNames is what makes the cast to OfficeKind below hold.
  if (!type || !isRead(type) || !(type.kind in kindNames))
    throw new Error(
      `${path} is no document that can be read here: Word documents, workbooks, presentations, their templates and PDF files can.`,
    );
  const { bytes, file } = await host.files.readPackage(absolute);
  const job = { ask: 'read', kind: type.kind as OfficeKind, bytes, geometry, from } as const;
  const text = numbered((await host.threads.run(job, signal)).lines);
  // Noted only after the thread has answered, so a read that failed does not count as one. An edit
  // later puts the same kind of file record to assertKnown.
  context.seen?.noteRead(absolute, file, bytes);
  return asLastSaved(context, { absolute, path }, text);
}

/**
 * Works on bytes in memory and writes once, near the end. A failure or a stop at any step before
 * that write leaves the disk as it was. Two paths are kept apart: given is the file that is read,
 * absolute the one that is written, and they differ for attached files.
 */
async function editFile(
  context: AgentToolContext,
  host: OfficeHost,
  kind: OfficeKind,
  path: string,
  edits: readonly unknown[],
): Promise<{ readonly text: string; readonly isMoved: boolean }> {
  const given = await pathOf(context, path, kind);
  // The result of access becomes true or false, so a missing file leads to a message on how to
  // build one instead of a bare file system error.
  if (
    !(await access(given).then(
      () => true,
      () => false,
    ))
  )
    throw notFound(path, kind);
  // Of an attached file, a copy in the project is changed.
  const isAttached = isAttachedPath(path);
  // For an attached file only the last part of the path counts, since its copy lies directly in
  // the project's root.
  const name = isAttached ? basename(path) : path;
  const ending = extname(name);
  // Name and ending are passed apart: report.docx gives report and .docx, so that a free name can
  // be formed without touching the ending.
  const absolute = isAttached ? await freePath(context.root, basename(name, ending), ending) : given;
  // Checks the target, not the source: an attached file is only read. It stands before the
  // pictures and the package are loaded, so a refusal costs little.
  await assertWritable(context, absolute);
  const { uprightPhoto } = await import('#render/pictures/upright-photo.ts');
  // Pictures named in edits go through readablePath like any other file, so an edit can't reach a
  // picture that the agent may not read.
  const read = async (picture: string) => uprightPhoto(await readBytes(await readablePath(context, picture)));
  const whole = await withPictures(edits, read);
  // Reads the source, as the copy of an attached file does not exist yet.
  const { bytes, file, openPassword } = await host.files.readPackage(given);
  host.files.assertModifiable(given, bytes);
  context.seen?.assertKnown(given, file);
  const readBook = async (book: string) =>
    (await host.files.readPackage(await readablePath(context, book))).bytes;
  // Only workbook edits can bring in other workbooks. Each is opened by the same path check as a
  // picture, and the thread gets its bytes with the job.
  const named = kind === 'xlsx' ? await namedWorkbooks(edits, name, readBook) : [];
  const since = kind === 'docx' ? context.seen?.firstRead(given) : undefined;
  const job = {
    ask: 'edit',
    kind,
    bytes,
    ...(since && { since }),
    edits: whole,
    named,
    writer: host.writer(),
    ...(openPassword && { openPassword }),
  };
  const edited = await host.threads.run(job as unknown as EditJob, context.signal);
  // Has to stay before the write: if it rejects, the edited bytes are dropped and the file is
  // unchanged.
  await askAboutFetched(context, editTools[kind], path, edited.fetched);
  // Hands over the record of the file as it was read above. A copy goes to a path that was not
  // read before, so it has null instead.
  await host.write(absolute, edited.bytes, { read: isAttached ? null : file, display: name });
  context.seen?.noteWritten(absolute, edited.bytes);
  // Gives the name of the copy, which may differ from that of the attached file, so that the model
  // can go on with the right one.
  const saved = isAttached ? `${basename(absolute)} in the project, a copy of the attached file` : path;
  return { text: `Saved ${saved}.\n\n${numbered(edited.lines)}`, isMoved: edited.isMoved };
}

/**
 * Carries a command besides the message, so the person can make a new document while the model is
 * told to use run_script.
 */
function notFound(path: string, kind: OfficeKind): ActionableError {
  const { several, command } = kindNames[kind];
  const message = `${path} does not exist. Build new ${several} with run_script.`;
  return new ActionableError(message, { label: tr('New Document'), command });
}

const mostPreviews = 12;

async function preview(
  context: AgentToolContext,
  host: OfficeHost,
  path: string,
  slides: readonly number[] = [],
): Promise<ToolResult> {
  const file = await pathOf(context, path, 'pptx', isRead);
  // Without a choice, indexes 0 to 11 are asked for, however many slides there are; the total is
  // known only from the answer.
  const wanted = slides.length > 0 ? slides : Array.from({ length: mostPreviews }, (_, index) => index);
  // Passed as a function, so the package is read only if the pictures call for it.
  const read = async () => (await host.files.readPackage(file)).bytes;
  const { total, pictures } = await host.pictures.slides(file, wanted, read, context.signal);
  // With 30 slides and none chosen, 12 pictures come back and the note is added. Whoever chose
  // slides knows that others exist and gets no note.
  const isPart = slides.length === 0 && total > pictures.length;
  const first = isPart ? ` Showing the first ${pictures.length}; pass slides to see others.` : '';
  const indexes = pictures.map(({ index }) => index).join(', ');
  // Promise.all keeps the order, so the images stand in the order of the indexes in the text.
  const images = await Promise.all(pictures.map(({ png }) => drawingForModel(png)));
  const text = `${path}: ${total} slides.${first} Images below are slides ${indexes} (0-based), ${pictureWidth} px wide.`;
  return {
    content: [
      { type: 'text', text },
      ...images.map(({ data, mediaType }) => ({ type: 'image' as const, data, mimeType: mediaType })),
    ],
  };
}
