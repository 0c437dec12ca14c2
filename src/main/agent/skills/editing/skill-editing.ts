// What a person does with skills in Settings. Those of the application are copied, and those of the account changed on
// the web: only the others are ever written.
import { cp, mkdir, readFile, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import { zip } from 'fflate';
import { bodyOf, frontMatterKeys } from '#main/agent/skills/front-matter.ts';
import {
  infoOf,
  type LocalSkill,
  localSkillsIn,
  MANIFEST,
  MAX_FILE_BYTES,
  readLocalSkill,
  realFileInSkill,
} from '#main/agent/skills/local-skills.ts';
import type { SkillProject, Skills } from '#main/agent/skills/skills.ts';
import { copyAtomically, writeAtomically } from '#main/files/atomic/write.ts';
import { freePath } from '#main/files/free-path.ts';
import {
  type SkillDraft,
  type SkillInfo,
  type SkillRef,
  type SkillScope,
  skillNameFrom,
} from '#shared/agent/skills.ts';
import { fileSize } from '#shared/documents/file-size.ts';
import type { Application, Dialogs, SystemCalls, WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { skillDraftProblem, skillMarkdown } from './draft.ts';
import { packageFromFolder, packageFromZip, type SkillPackage } from './packages.ts';

export interface EditingHost {
  readonly skills: Skills;
  readonly dialogs: Pick<Dialogs, 'open' | 'save'>;
  readonly system: Pick<SystemCalls, 'moveToTrash'>;
  readonly application: Pick<Application, 'folder'>;
  /**
   * Called after a skill was written, replaced or deleted, so that others can read the skills
   * anew.
   */
  readonly changed: () => void;
}

/** There is one of that name already. */
export interface Conflict {
  /**
   * The name that is taken. Nothing was written; the caller can come again with `replace`.
   */
  readonly conflict: string;
}

/**
 * Endings in small letters without the dot, parted by spaces and compared whole, so "js" does not
 * match within "cjs".
 */
const folders: Readonly<Record<string, string>> = {
  scripts: 'js cjs mjs ts py sh',
  references: 'md markdown txt pdf docx doc csv tsv json xlsx yaml yml html xml',
};

/** The subfolder in which skills keep files of this kind. */
export function skillFolderFor(file: string): string {
  // "Report.PDF" gives "pdf" and goes to references, "run.sh" to scripts. "logo.png" is in neither
  // list and "Makefile" has no ending, so both go to assets.
  const extension = extname(file).slice(1).toLowerCase();
  const found = Object.entries(folders).find(([, kinds]) => kinds.split(' ').includes(extension));
  return extension && found ? found[0] : 'assets';
}

export class SkillEditing {
  readonly #host: EditingHost;

  constructor(host: EditingHost) {
    this.#host = host;
  }

  /** Keeps the draft, in the place of `ref` when it is a change; answers the skill as it is then. */
  async saveSkill(
    draft: SkillDraft,
    scope: SkillScope,
    project?: SkillProject,
    ref?: SkillRef,
  ): Promise<SkillInfo> {
    // Checked before the disk is touched, so a draft that is refused leaves everything as it was.
    const problem = skillDraftProblem(draft);
    if (problem) throw new UserFacingError(problem);
    const earlier = ref && (await this.#editable(ref, project));
    const folder = this.#writtenDir(scope, project);
    // A skill saved under its own name would find itself here, so the check is made only for a new
    // skill or a new name.
    if (earlier?.name !== draft.name && (await this.#named(folder, draft.name)))
      throw new UserFacingError(
        tr('There is a skill “{name}” already. Choose another name.', { name: draft.name }),
      );
    // A changed skill stays in its folder even under a new name. The folder may therefore be
    // called otherwise than the skill, which is why #named compares the names of skills and not of
    // folders.
    const dir = earlier?.dir ?? (await freePath(folder, draft.name));
    await mkdir(dir, { recursive: true });
    const file = join(dir, MANIFEST);
    // The present text is read before it is overwritten, because skillMarkdown keeps the other
    // keys of its front matter.
    const existing = earlier && (await readFile(await realFileInSkill(dir, MANIFEST), 'utf8'));
    await writeAtomically(file, skillMarkdown(draft, existing));
    return this.#changed(dir, scope);
  }

  async deleteSkill(ref: SkillRef, project?: SkillProject): Promise<void> {
    // Skills of the application or the account end with an error here, before anything goes to the
    // Trash.
    const { dir } = await this.#editable(ref, project);
    await this.#host.system.moveToTrash(dir);
    this.#host.changed();
  }

  /** Asks for files where `paths` names none. */
  async addSkillFiles(
    ref: SkillRef,
    project: SkillProject | undefined,
    window: WindowId | undefined,
    paths?: readonly string[],
  ): Promise<SkillInfo> {
    const { name, dir } = await this.#editable(ref, project);
    const chosen =
      paths ??
      (await this.#host.dialogs.open(window, {
        title: tr('Add files to {name}', { name }),
        button: tr('Add'),
        several: true,
      }));
    for (const path of chosen) {
      // What is gone by now, or is a folder, is passed over without an error.
      const file = await stat(path).catch(() => undefined);
      if (!file?.isFile()) continue;
      const fileName = basename(path);
      if (file.size > MAX_FILE_BYTES) {
        const limit = fileSize(MAX_FILE_BYTES);
        throw new UserFacingError(tr('{name} is larger than {limit}.', { name: fileName, limit }));
      }
      const folder = join(dir, skillFolderFor(fileName));
      await mkdir(folder, { recursive: true });
      const extension = extname(fileName);
      await copyAtomically(path, await freePath(folder, basename(fileName, extension), extension), {
        overwrite: false,
      });
    }
    return this.#changed(dir, ref.scope);
  }

  /** With `replace`, the one that has its name goes to the Trash. */
  async copySkill(
    ref: SkillRef,
    to: SkillScope,
    project?: SkillProject,
    targetProject = project,
    replace = false,
  ): Promise<SkillInfo | Conflict> {
    // Only read, so #local is enough and skills of the application can be copied too; #editable
    // would refuse them.
    const { name, dir } = await this.#local(ref, project);
    const folder = this.#writtenDir(to, targetProject);
    return this.#installed(folder, name, to, replace, target => cp(dir, target, { recursive: true }));
  }

  /** Asks for a zip file, or a folder. */
  async importSkill(
    from: 'file' | 'folder',
    to: SkillScope,
    project: SkillProject | undefined,
    window: WindowId | undefined,
    replace = false,
    known?: string,
  ): Promise<((SkillInfo | Conflict) & { readonly path?: string }) | null> {
    const filters = [{ name: tr('Skills'), extensions: ['skill', 'zip'] }];
    const box = from === 'folder' ? { folders: true } : { filters };
    // A known path saves the dialog. A closed dialog leaves no first path, and the import ends
    // with null.
    const path = known ?? (await this.#host.dialogs.open(window, box))[0];
    if (path === undefined) return null;
    const found = from === 'folder' ? await packageFromFolder(path) : packageFromZip(await readZip(path));
    const result = await this.#install(
      found,
      basename(path, extname(path)),
      this.#writtenDir(to, project),
      to,
      replace,
    );
    // The path goes along with a conflict too, so the caller can repeat the import with `replace`
    // and no second dialog.
    return { ...result, path };
  }

  async #install(
    { files, folder }: SkillPackage,
    fileName: string,
    into: string,
    scope: SkillScope,
    replace: boolean,
  ): Promise<SkillInfo | Conflict> {
    const manifest = new TextDecoder().decode(files.get(MANIFEST));
    // The name in the manifest comes first, then the folder in the archive, then the file name.
    // The next is tried only where the one before is absent; a name of which nothing usable
    // remains becomes "skill" at once.
    const name = skillNameFrom(frontMatterKeys(manifest).name ?? folder ?? fileName) || 'skill';
    // Looked at before #installed begins, so a manifest without instructions creates no folder.
    if (!bodyOf(manifest).trim()) throw new UserFacingError(tr('Its SKILL.md has no instructions.'));
    return this.#installed(into, name, scope, replace, async target => {
      // The paths may lead into subfolders, so the parent of each file is made before the file is
      // written.
      for (const [path, bytes] of files) {
        const file = join(target, path);
        await mkdir(dirname(file), { recursive: true });
        await writeAtomically(file, bytes, { overwrite: false });
      }
    });
  }

  /** A new skill stands whole under its name, or not at all. */
  async #installed(
    folder: string,
    name: string,
    scope: SkillScope,
    replace: boolean,
    fill: (dir: string) => Promise<unknown>,
  ): Promise<SkillInfo | Conflict> {
    const taken = await this.#named(folder, name);
    // Answered before anything is created, so a conflict leaves no trace on the disk.
    if (taken && !replace) return { conflict: name };
    // Begun in the same folder in which it will stand, so the last step is a plain rename within
    // one folder and not another copy.
    const begun = join(folder, `.new-${crypto.randomUUID()}`);
    try {
      await mkdir(begun, { recursive: true });
      await fill(begun);
      // The old skill goes only when the new one is complete, so a copy that fails leaves it in
      // place. It also has to go before freePath looks, so that its folder name can be free again.
      if (taken) await this.#host.system.moveToTrash(taken.dir);
      const dir = await freePath(folder, name);
      await rename(begun, dir);
      // The `await` keeps an error from #changed within this try. The rename is done by then, so
      // the removal below finds nothing under the temporary name and passes.
      return await this.#changed(dir, scope);
    } catch (error) {
      await rm(begun, { recursive: true, force: true });
      throw error;
    }
  }

  /** Answers where it was written; nothing when the person thought better of it. */
  async exportSkill(ref: SkillRef, project?: SkillProject, window?: WindowId): Promise<string | null> {
    // Skills of the application can be exported as well; those of the account are refused.
    const { name, dir, files } = await this.#local(ref, project);
    const path = await this.#host.dialogs.save(window, {
      title: tr('Export {name}', { name }),
      path: join(this.#host.application.folder('downloads'), `${name}.zip`),
      filters: [{ name: tr('Zip archive'), extensions: ['zip'] }],
    });
    if (!path) return null;
    const entries: Record<string, Uint8Array> = {};
    // All files go under a folder with the name of the skill, as in "report/SKILL.md", a form that
    // packageFromZip takes back in.
    for (const file of [MANIFEST, ...files])
      entries[`${name}/${file}`] = await readFile(await realFileInSkill(dir, file));
    // The library answers through a callback, which is turned into a promise here. The target is
    // written only once the whole archive stands in memory.
    const zipped = await new Promise<Uint8Array>((done, failed) =>
      zip(entries, (error, bytes) => (error ? failed(error) : done(bytes))),
    );
    await writeAtomically(path, zipped);
    return path;
  }

  async #local(ref: SkillRef, project?: SkillProject): Promise<LocalSkill> {
    // Only what was found with a `local` part lies in a folder on this computer; anything else
    // can't be read or changed from here.
    const found = await this.#host.skills.find(ref, project);
    if ('local' in found) return found.local;
    throw new UserFacingError(tr('Account skills are managed on kestro on the web.'));
  }

  #editable(ref: SkillRef, project?: SkillProject): Promise<LocalSkill> {
    // Called for its check alone: it throws for skills of the application before the skill is
    // looked up.
    this.#writtenDir(ref.scope, project);
    return this.#local(ref, project);
  }

  #writtenDir(scope: SkillScope, project?: SkillProject): string {
    if (scope === 'builtin')
      throw new UserFacingError(tr('This skill comes with kestro. Copy it to change it.'));
    return this.#host.skills.scopeDir(scope, project);
  }

  /**
   * Reads the folder anew each time, so a skill put there by hand is noticed too. The names must
   * match exactly.
   */
  async #named(folder: string, name: string): Promise<LocalSkill | undefined> {
    return (await localSkillsIn(folder)).find(skill => skill.name === name);
  }

  async #changed(dir: string, scope: SkillScope): Promise<SkillInfo> {
    this.#host.changed();
    // Read back from the disk, so the answer tells what the SKILL.md now says. It relies on the
    // callers having a manifest in `dir` at this point.
    return infoOf((await readLocalSkill(dir))!, scope);
  }
}

/**
 * Measured on the packed file before it is read into memory; what it unpacks to is counted
 * separately by packageFromZip. Exactly 100,000,000 bytes still pass.
 */
const largestZip = 100 * 1000 ** 2;

async function readZip(path: string): Promise<Uint8Array> {
  if ((await stat(path)).size > largestZip) throw new UserFacingError(tr('The skill is larger than 100 MB.'));
  return readFile(path);
}
