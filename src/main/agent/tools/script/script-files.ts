// Answers what a script of the agent asks for. Every write passes the guard of the turn.
import { existsSync } from 'node:fs';
import { mkdir, readdir, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import { encryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { assertWritable } from '#main/agent/guard/assert-writable.ts';
import { type FileWork, presentBytes } from '#main/agent/guard/checked-write.ts';
import { insideWorkspace } from '#main/agent/guard/project-paths.ts';
import { failureText } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { DECLINED_MESSAGE } from '#main/agent/tools/external/external-call.ts';
import { askAboutFetched } from '#main/agent/tools/links/ask-about-fetched.ts';
import { isAttachedPath } from '#main/agent/turns/attachments.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import type { AgentFiles } from '#main/documents/file-changes/agent-files.ts';
import { officePackageProblem } from '#main/documents/opening/package-checks.ts';
import { asFormat } from '#main/documents/saving/package-format.ts';
import { textInFile } from '#main/files/stores/file-text.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { fetchedByText } from '#main/office/fetched-content.ts';
import type { FinishedFile } from '#main/office/finished-deck.ts';
import type { Writer } from '#main/office/office-jobs.ts';
import type { WidthTables } from '#pptx/generate/html-slide/layout/width-tables.ts';
import { uprightPhoto } from '#render/pictures/upright-photo.ts';
import { isIgnoredName } from '#shared/agent/project-files.ts';
import type { ScriptCall, ScriptHost } from '#shared/agent/script-host.ts';
import { extensionOf, fileKindOf, fileTypeOf } from '#shared/documents/file-kind.ts';
import { ActionableError } from '#types/errors.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import type { OwnTemplates } from './own-templates.ts';

export interface ScriptFilesHost extends FileWork {
  readonly files: Pick<AgentFiles, 'readPackage' | 'assertModifiable' | 'keepPassword' | 'moved'>;
  readonly writer: () => Writer;
  /** The file with what its changes need of fonts and a canvas. */
  readonly finished: (kind: 'docx' | 'pptx', bytes: Uint8Array, before?: Uint8Array) => Promise<FinishedFile>;
  /** What the file has other programs fetch, and didn't before. */
  readonly fetched: (bytes: Uint8Array, before?: Uint8Array) => Promise<readonly string[]>;
  readonly widths: () => Promise<WidthTables>;
  readonly templates: Pick<OwnTemplates, 'list' | 'fileOf' | 'designs'>;
}

/**
 * A project with more files yields its first 5000, with no error or note.
 */
const mostFiles = 5000;

const isOfficeFile = (path: string) => isOffice(fileKindOf(path, { original: true }));

/**
 * Maps each call of ScriptHost to a function with the same parameters and a promise of the same
 * result. A call that is added there doesn't compile until it has an answer here.
 */
type Answers = {
  [Name in keyof ScriptHost]: (
    ...args: Parameters<ScriptHost[Name]>
  ) => Promise<ReturnType<ScriptHost[Name]>>;
};

/**
 * Holds the state of one script. A question goes from answer to #reply and on to the function of
 * that name in #answers; reads end in #bytes and writes in #wrote, which record what later calls
 * depend on. The private maps and sets are keyed by absolute path, whereas `written` holds the
 * paths as the script gave them.
 */
export class ScriptFiles {
  readonly #context: AgentToolContext;
  readonly #host: ScriptFilesHost;
  /** Files as the script has read them; null for those that it found missing. */
  readonly #read = new Map<string, Uint8Array | null>();
  /** Presentations as the script found them: their slides are the person's, also in a copy. */
  readonly #decks = new Map<string, Uint8Array>();
  /**
   * Filled by reading a locked document and by writing with a password. As soon as one entry is
   * here, a write without a password of its own has to go through #passwordFor.
   */
  readonly #passwords = new Map<string, string>();
  /** The person lets what comes from locked documents lie in files without a password. */
  #mayBeOpen = false;
  /** Files that weren't there before the script: it may make them anew. */
  readonly #made = new Set<string>();
  /**
   * Absolute paths of what the script wrote or moved to. What lies there is the script's own work,
   * so it is neither checked against what the agent has seen nor counted as a found presentation.
   */
  readonly #wroteTo = new Set<string>();
  /** Project paths. */
  readonly written = new Set<string>();
  /** What whoever wrote the script should know of them. */
  readonly notes = new Set<string>();
  /** The last call that failed with something the person can do about it. */
  refusal: ActionableError | undefined;

  constructor(context: AgentToolContext, host: ScriptFilesHost) {
    this.#context = context;
    this.#host = host;
  }

  get foundDecks(): readonly Uint8Array[] {
    return [...this.#decks.values()];
  }

  /** The text that is run in the script's page as the reply. */
  async answer(question: string): Promise<string> {
    const { id, name, args } = JSON.parse(question) as ScriptCall;
    // Both outcomes become a plain reply, so a failed call reaches the script as `error` and
    // doesn't reject here. JSON can't carry a Uint8Array, so bytes travel as base64: the bytes 1,
    // 2, 3 become {"base64":"AQID"}.
    const reply = await this.#reply(name, args).then(
      value => ({ value: value instanceof Uint8Array ? { base64: toBase64(value) } : value }),
      (error: unknown) => {
        // Stays set even if later calls succeed; a later failure of this kind replaces it.
        if (error instanceof ActionableError) this.refusal = error;
        return { error: failureText(error) };
      },
    );
    // The reply becomes source text, so the id is forced to a number and the rest is written as
    // JSON. A call without a result, such as `write`, gives `kestroAnswer(3, {})`, because JSON
    // leaves out an undefined value.
    return `kestroAnswer(${Number(id)}, ${JSON.stringify(reply)})`;
  }

  async #reply(name: keyof ScriptHost, args: readonly unknown[]): Promise<unknown> {
    // Only own names count: inherited ones such as `toString` would otherwise be found and called.
    if (!Object.hasOwn(this.#answers, name)) throw new Error(`There is no “${name}”.`);
    // Undoes what JSON did to the arguments: base64 objects become bytes again, and null becomes
    // undefined. `blank('docx', undefined)` arrives as ["docx", null], and its test for a missing
    // template needs undefined.
    const given = args.map(arg => {
      const base64 = (arg as { readonly base64?: unknown } | null)?.base64;
      return typeof base64 === 'string' ? fromBase64(base64) : (arg ?? undefined);
    });
    return (this.#answers[name] as (...args: readonly unknown[]) => Promise<unknown>)(...given);
  }

  /**
   * Field initialisers run before the body of the constructor, when #context and #host aren't set
   * yet. So nothing here may touch them outside of a function.
   */
  readonly #answers: Answers = {
    list: async () => {
      const files: string[] = [];
      await this.#listed('', files);
      return files;
    },
    // #readable has to come first: it decides whether and where the path may be read, while #bytes
    // takes any absolute path and records what it found.
    read: async path => this.#bytes(await this.#readable(path)),
    picture: async path => uprightPhoto(await this.#bytes(await this.#readable(path))),
    // A file that the script made itself counts as missing, so a script that first looks whether
    // its target is there can write it again.
    exists: async path => {
      const absolute = await this.#inside(path);
      return !this.#made.has(absolute) && existsSync(absolute);
    },
    // Everything that can refuse comes before the folder is made and the file written: the checks
    // of content and path, the question about fetched content and the one about passwords. A
    // refusal therefore leaves the disk as it was.
    write: async (path, bytes) => {
      // The arguments come out of JSON, so the declared type proves nothing. A plain string is
      // refused as well: only base64 objects have become bytes in #reply.
      if (!(bytes instanceof Uint8Array)) throw new Error('Write a text or bytes.');
      const absolute = await this.#inside(path);
      assertFits(path, bytes);
      await assertWritable(this.#context, absolute, { display: path });
      // What the script last read or wrote goes before what lies there now, and is handed to the
      // host's write as the state that this write builds on. Below, a `read` of null means a new
      // file.
      const known = this.#read.get(absolute);
      const read = known === undefined ? await presentBytes(absolute) : known;
      // `before.bytes` is the opened package, while `read` is the file as it lies on the disk,
      // which differs for a locked document. The steps that compare contents need the former.
      const before =
        read && isOfficeFile(absolute) ? await this.#host.files.readPackage(absolute) : undefined;
      if (before) this.#host.files.assertModifiable(absolute, before.bytes);
      // After the script's own first write the file holds the script's version, which the agent
      // can't have seen yet, so the check applies only before that.
      if (read && before && !this.#wroteTo.has(absolute)) this.#context.seen?.assertKnown(absolute, read);
      // Finishing comes before the question about fetched content, so that the question covers the
      // bytes that will really be written, and before encryption, after which the package couldn't
      // be looked into.
      const { bytes: whole, notes } = await this.#finished(path, bytes, before?.bytes);
      await askAboutFetched(
        this.#context,
        'run_script',
        path,
        await this.#fetched(path, whole, before?.bytes),
      );
      // The first that is found counts: the password known from this script, then the one the
      // present file opens with, and only then the rule for contents of locked documents. So a
      // locked file that is replaced stays locked without a question.
      const password =
        this.#passwords.get(absolute) ??
        before?.openPassword ??
        (await this.#passwordFor(path, read === null));
      if (password) this.#keepPassword(absolute, password);
      const file = password ? await encryptPackageWithPassword(whole, password) : whole;
      await mkdir(dirname(absolute), { recursive: true });
      await this.#host.write(absolute, file, { read, display: path });
      // Remembers the file as written, encrypted if it has a password, so that a second write of
      // the same path starts from it. That one is no longer new by `read`, but #made still knows
      // the file.
      this.#read.set(absolute, file);
      this.#wrote(path, absolute, read === null);
      for (const note of notes) this.notes.add(`${path}: ${note}`);
    },
    move: async (from, to) => {
      const [source, target] = [await this.#inside(from), await this.#inside(to)];
      // The source is first checked with `claim: false`; its full check follows only when the
      // target has passed too.
      await assertWritable(this.#context, source, { claim: false, display: from });
      await assertWritable(this.#context, target, { display: to });
      await assertWritable(this.#context, source, { display: from });
      const bytes = await readBytes(source);
      // With the same extension the bytes move unchecked, also those of locked or older files.
      // With another one they must suit the new name: notes.txt can't become notes.docx unless it
      // holds such a document.
      if (extensionOf(from) !== extensionOf(to)) assertFits(to, bytes);
      await mkdir(dirname(target), { recursive: true });
      // `read: null` says that nothing is expected at the target. The copy is written before the
      // source is removed, so a failure in between leaves two files and not none.
      await this.#host.write(target, bytes, { read: null, display: to });
      await this.#host.files.moved(source, target);
      await this.#host.remove(source, rm, { read: bytes, display: from });
      // The target counts as made only if the source did. A file that was there before the script
      // still exists for it under its new name.
      this.#wrote(to, target, this.#made.has(source));
    },
    // Only returns bytes; the script has to write them itself, and then all checks of `write`
    // apply. A template is read like any other file, so the password of a locked one is remembered
    // as well.
    blank: async (kind, template) => {
      if (!isOffice(kind)) throw new Error(`There are no new files of the kind “${kind}”.`);
      const { locale = 'en-US' } = this.#host.writer();
      if (template === undefined) return blankDocumentBytes(kind, { languageTag: locale });
      if (fileKindOf(template, { original: true }) !== kind)
        throw new Error(`${template} is no template for this.`);
      return asFormat(await this.#bytes(await this.#readable(template)), kind);
    },
    templates: () => this.#host.templates.list(),
    designs: () => this.#host.templates.designs(),
    widths: () => this.#host.widths(),
    writer: async () => this.#host.writer(),
  };

  /** The script is over: whoever wrote it knows what it has written, and has been told what it read unless it failed. */
  noteSeen(hasFailed: boolean): void {
    // After a failure only files that the script wrote are noted. If it read a.docx and b.docx,
    // wrote b.docx and then failed, a.docx stays unnoted, since its content may never have been
    // reported.
    for (const [absolute, file] of this.#read)
      if (file && isOfficeFile(absolute) && (!hasFailed || this.#wroteTo.has(absolute)))
        this.#context.seen?.note(absolute, file);
  }

  #wrote(path: string, absolute: string, isNew: boolean): void {
    this.written.add(path);
    this.#wroteTo.add(absolute);
    if (isNew) this.#made.add(absolute);
  }

  #keepPassword(absolute: string, password: string): void {
    this.#passwords.set(absolute, password);
    this.#host.files.keepPassword(absolute, password);
  }

  /**
   * What the script read of locked documents may stand in whatever it writes: new documents are locked, too, and of other
   * files the person says whether they may lie there for everybody to read.
   */
  async #passwordFor(path: string, isNew: boolean): Promise<string | undefined> {
    // A Map keeps the order of insertion, so the first entry is the locked document that was met
    // first. The note and the question name only this one.
    const [locked, ...others] = this.#passwords;
    if (!locked || this.#mayBeOpen) return undefined;
    const [absolute, password] = locked;
    const source = basename(absolute);
    // A new document can take over a password only if all the locked ones share it; with two
    // different ones neither would be right, and the person is asked. The same goes for a text
    // file, which can't be locked this way, and for a file that was there without a password.
    if (isNew && isOfficeFile(path) && others.every(other => other[1] === password)) {
      this.notes.add(`${path} opens with the password of ${source}.`);
      return password;
    }
    const question = tr(
      'The agent has read “{source}”, which has a password, and wants to write “{path}” without one.',
      { source, path },
    );
    // Without a way to ask, the answer counts as no. A yes holds for the rest of the script: from
    // then on new documents aren't locked by this rule either.
    this.#mayBeOpen = (await this.#context.approve?.('run_script', { path }, question)) === true;
    if (!this.#mayBeOpen) throw new Error(DECLINED_MESSAGE);
    return undefined;
  }

  /**
   * Finishing improves a document but isn't a condition for writing it: if it fails, the bytes are
   * written as the script gave them.
   */
  async #finished(path: string, bytes: Uint8Array, before?: Uint8Array): Promise<FinishedFile> {
    const asItIs = { bytes, notes: [] };
    const kind = fileKindOf(path);
    if (kind !== 'docx' && kind !== 'pptx') return asItIs;
    return this.#host.finished(kind, bytes, before).catch(() => asItIs);
  }

  /** What stands in files that the script has read, such as a template, isn't the model's. */
  async #fetched(path: string, bytes: Uint8Array, before?: Uint8Array): Promise<readonly string[]> {
    if (!isPackage(bytes)) return fetchedByText(path, textInFile(bytes)?.text ?? '');
    const found = await this.#host.fetched(bytes, before);
    // Spares opening again all the documents that were read, which is needed only when something
    // new was found.
    if (found.length === 0) return found;
    // Includes documents the script wrote, since `write` records them in #read, so what was
    // accepted in one isn't asked about again in the next. If a template fetches A and the new
    // file fetches A and B, only B is left.
    const read = await Promise.all(
      [...this.#read.keys()].filter(isOfficeFile).map(async absolute => {
        // A file that is gone or can't be opened by now excuses nothing: its addresses stay in the
        // question.
        const known = await this.#host.files.readPackage(absolute).catch(() => undefined);
        return known && isPackage(known.bytes) ? this.#host.fetched(known.bytes) : [];
      }),
    );
    return found.filter(each => !read.flat().includes(each));
  }

  /** Also a template of the person and a file of a skill, whose paths no project can have. */
  async #readable(path: unknown): Promise<string> {
    // Attachments, templates and files of skills return early, each through its own lookup. Only
    // what remains is held to the project folder and to the guard's check for reading. Writes must
    // use #inside instead, so that they can't reach those other places.
    const { skillFile, attachedFile } = this.#context;
    if (attachedFile && isAttachedPath(path)) return attachedFile(path);
    const template = typeof path === 'string' ? await this.#host.templates.fileOf(path) : undefined;
    if (template) return template;
    const isOfSkill = typeof path === 'string' && path.startsWith('/skills/');
    if (isOfSkill && skillFile) return skillFile(path);
    const absolute = await this.#inside(path);
    await this.#context.guard.checkRead(absolute);
    return absolute;
  }

  #inside(path: unknown): Promise<string> {
    // Throws at once and not through the promise. The callers are async functions, where this
    // becomes a rejection all the same.
    if (typeof path !== 'string' || path === '') throw new Error('Name a file of the project.');
    return insideWorkspace(this.#context.root, path);
  }

  async #bytes(absolute: string): Promise<Uint8Array> {
    // Gives the opened package as `bytes` and the file on the disk as `file`; for anything but
    // Office files the two are the same.
    const { bytes, file, openPassword } = isOfficeFile(absolute)
      ? await this.#host.files.readPackage(absolute)
      : await readBytes(absolute).then(read => ({ bytes: read, file: read, openPassword: undefined }));
    this.#read.set(absolute, file);
    // Once the script has written a presentation, reading it again must not replace the version
    // that was found.
    if (fileKindOf(absolute) === 'pptx' && !this.#wroteTo.has(absolute)) this.#decks.set(absolute, bytes);
    if (openPassword) this.#passwords.set(absolute, openPassword);
    if (await this.#context.hasUnsavedEdits(absolute))
      this.notes.add(
        `${basename(absolute)} has unsaved changes in an open window. The script read it as it was last saved.`,
      );
    return bytes;
  }

  /**
   * Goes depth first and adds to the one array that all levels share, so reaching the limit in a
   * subfolder also ends the loops above it. A folder that can't be read counts as empty.
   */
  async #listed(folder: string, files: string[]): Promise<void> {
    const entries = await readdir(join(this.#context.root, folder), { withFileTypes: true }).catch(() => []);
    for (const entry of entries) {
      if (files.length >= mostFiles) return;
      if (isIgnoredName(entry.name)) continue;
      const path = folder ? `${folder}/${entry.name}` : entry.name;
      // A symbolic link is neither a directory nor a file here, so it is left out, and links in a
      // circle can't trap the walk.
      if (entry.isDirectory()) await this.#listed(path, files);
      else if (entry.isFile()) files.push(path);
    }
  }
}

/**
 * The letters P and K, with which a ZIP archive starts, as Office packages do. Empty bytes give
 * false.
 */
const isPackage = (bytes: Uint8Array) => bytes[0] === 0x50 && bytes[1] === 0x4b;

/** Under the name of a document, nothing but such a document is written: whatever was there would be destroyed. */
function assertFits(path: string, bytes: Uint8Array): void {
  // Names of other kinds pass with any content, as do the Office types marked as text. An older
  // format is refused whatever the bytes are, with the newer name as advice: letter.doc leads to
  // letter.docx.
  const kind = fileKindOf(path, { original: true });
  const { text, isOlder } = fileTypeOf(path) ?? {};
  if (!isOffice(kind) || text) return;
  if (isOlder) throw new Error(`Nothing was written. Older formats are only read: write ${path}x instead.`);
  const problem = officePackageProblem(kind, bytes, path);
  if (problem) throw new Error(`Nothing was written. ${problem}`);
}
