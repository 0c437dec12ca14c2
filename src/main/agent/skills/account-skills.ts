// Skills of the person's account. Those that are known answer at once, and are asked for anew behind it.
import { mkdir, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { AccountSession } from '#main/accounts/service/account-session.ts';
import { askService, KestroUnreachableError, refusalOf } from '#main/accounts/service/backend.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { readJsonState } from '#main/files/stores/json-state.ts';
import type { SkillInfo } from '#shared/agent/skills.ts';
import { fileSize } from '#shared/documents/file-size.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface AccountSkill {
  readonly id: string;
  readonly name: string;
  readonly description: string;
  readonly instructions: string;
  readonly files: readonly {
    readonly path: string;
    readonly contentType: string;
    readonly sizeBytes: number;
    /** "TEXT", "BINARY", or why there is no text. */
    readonly status: string;
  }[];
}

export type AccountSkillStatus =
  | { readonly state: 'ready' | 'offline' | 'signed-out' }
  | { readonly state: 'error'; readonly message: string };

interface AccountSkillCache {
  /**
   * Whose skills these are. They are shown to this owner alone, and dropped as soon as the session
   * has another one or none.
   */
  readonly owner: string;
  readonly fetchedAt: number;
  readonly skills: readonly AccountSkill[];
}

/**
 * Null or undefined becomes an empty object first, so it is refused by the check rather than
 * failing when it is taken apart.
 */
const isCache = (value: unknown): value is AccountSkillCache => {
  const { owner, skills } = (value ?? {}) as Partial<AccountSkillCache>;
  return typeof owner === 'string' && Array.isArray(skills);
};

/**
 * Older skills are still handed out at once, but a refresh starts behind them: at 61 seconds it
 * does, at 59 it doesn't.
 */
const ACCOUNT_FRESH_MS = 60_000;
const ACCOUNT_TIMEOUT_MS = 15_000;

/**
 * Keeps the code of the service beside the sentence for the person, so that #refresh can tell
 * "no_org" from other refusals.
 */
class Refusal extends UserFacingError {
  readonly code: string | undefined;

  constructor(message: string, code: string | undefined) {
    super(message);
    this.code = code;
  }
}

export class AccountSkills {
  readonly #session: AccountSession;
  readonly #file: string;
  readonly #changed: () => void;
  /**
   * The promise is kept and not its value, so callers that come together share one read of the
   * file. Undefined means not read yet; a promise of null means that there is nothing.
   */
  #cache: Promise<AccountSkillCache | null> | undefined;
  /**
   * Here "signed-out" stands for no refresh having ended yet. With an owner present, accountSkills
   * answers "ready" in its place.
   */
  #status: AccountSkillStatus = { state: 'signed-out' };
  #refreshing: Promise<void> | undefined;

  constructor(session: AccountSession, file: string, changed: () => void) {
    this.#session = session;
    this.#file = file;
    this.#changed = changed;
  }

  #known(): Promise<AccountSkillCache | null> {
    this.#cache ??= readJsonState(this.#file, isCache);
    return this.#cache;
  }

  async #keep(cache: AccountSkillCache | null): Promise<void> {
    // Set before the first await, so other callers see the new state while the file is still being
    // written or removed.
    this.#cache = Promise.resolve(cache);
    if (cache) {
      await mkdir(dirname(this.#file), { recursive: true });
      await writeAtomically(this.#file, JSON.stringify(cache), { mode: 0o600 });
    } else await rm(this.#file, { force: true });
  }

  /** With `refresh`, as they are now. */
  async accountSkills(
    mode: 'known' | 'refresh' = 'known',
  ): Promise<{ readonly skills: readonly AccountSkill[]; readonly status: AccountSkillStatus }> {
    // This owner counts for the whole call. If the account changes during a wait, the check at the
    // end gives an empty list instead of the skills of someone else.
    const { owner } = this.#session;
    const known = await this.#known();
    // Signing out counts as a change as well: the file is removed before the empty answer goes
    // out.
    if (known && known.owner !== owner) await this.#keep(null);
    if (!owner) return { skills: [], status: { state: 'signed-out' } };
    const own = known?.owner === owner ? known : undefined;
    // The caller waits only when there is nothing of its own to show or it asked for a refresh;
    // otherwise the known skills are the answer.
    if (!own || mode === 'refresh') await this.refreshAccountSkills();
    else if (Date.now() - own.fetchedAt > ACCOUNT_FRESH_MS) void this.refreshAccountSkills();
    // Read again, as the refresh may have replaced them. After one that failed, the earlier skills
    // are still here and the status tells why they may be old.
    const now = await this.#known();
    const status: AccountSkillStatus =
      this.#status.state === 'signed-out' ? { state: 'ready' } : this.#status;
    return { skills: now?.owner === owner ? now.skills : [], status };
  }

  refreshAccountSkills(): Promise<void> {
    // Calls that come during a refresh get the same promise. It is cleared after a failure too, so
    // the next call can try again.
    this.#refreshing ??= this.#refresh().finally(() => {
      this.#refreshing = undefined;
    });
    return this.#refreshing;
  }

  async #refresh(): Promise<void> {
    const { owner } = this.#session;
    if (!owner) return;
    // The time of fetching is left out of this snapshot, so an answer with the same skills and
    // status as before does not report a change.
    const before = JSON.stringify([(await this.#known())?.skills, this.#status]);
    // The owner can change while the request is on its way. The answer, or the error, then belongs
    // to no one present and touches neither cache nor status.
    const isSame = () => this.#session.owner === owner;
    try {
      const { skills } = (await this.#get('/desktop/skills')) as { readonly skills: readonly AccountSkill[] };
      if (!isSame()) return;
      await this.#keep({ owner, fetchedAt: Date.now(), skills });
      this.#status = { state: 'ready' };
    } catch (error) {
      if (!isSame()) return;
      // This refusal counts as an account without skills: an empty list replaces the earlier ones.
      // Other errors change the status alone and leave the cache as it was.
      if (error instanceof Refusal && error.code === 'no_org') {
        await this.#keep({ owner, fetchedAt: Date.now(), skills: [] });
        this.#status = { state: 'ready' };
      } else if (error instanceof KestroUnreachableError) this.#status = { state: 'offline' };
      else this.#status = { state: 'error', message: (error as Error).message };
    }
    if (JSON.stringify([(await this.#known())?.skills, this.#status]) !== before) this.#changed();
  }

  async #get(path: string): Promise<unknown> {
    const token = await this.#session.backendAccessToken();
    const { target } = this.#session;
    if (!token || !target) throw new UserFacingError(tr('Sign in to kestro to use your account’s skills.'));
    const { ok, status, body } = await askService(path, target.apiUrl, {
      token,
      timeoutMs: ACCOUNT_TIMEOUT_MS,
    });
    if (ok && body !== undefined) return body;
    const { error, code } = refusalOf(body);
    // A 503 without a sentence of its own counts as unreachable and shows as "offline"; with one,
    // that sentence is passed on as a refusal.
    if (status >= 500 && !error) throw new KestroUnreachableError();
    throw new Refusal(error ?? tr('kestro answered {status}.', { status }), code);
  }

  infoOf({ name, description, files }: AccountSkill): SkillInfo {
    return { scope: 'account', name, description, files: files.map(({ path }) => path) };
  }

  instructionsOf({ name, instructions, files }: AccountSkill): string {
    // With no files the instructions go out unchanged; otherwise a list is added that tells the
    // agent what it can load and how.
    if (files.length === 0) return instructions;
    const readBy: Readonly<Record<string, string>> = {
      TEXT: 'read it with load_skill',
      BINARY: 'binary, not readable as text',
    };
    const lines = files.map(({ path, contentType, sizeBytes, status }) => {
      // Any status other than TEXT and BINARY is taken as a reason why there is no text.
      const how = readBy[status] ?? 'its text could not be extracted';
      return `- ${path} (${contentType}, ${fileSize(sizeBytes)}; ${how})`;
    });
    return [
      instructions,
      '',
      '## Files',
      '',
      `Load one with load_skill({ name: "${name}", file }):`,
      ...lines,
    ].join('\n');
  }

  async fileText({ id, name, files }: AccountSkill, file: string): Promise<string> {
    // Checked against the known list first, so a file the skill doesn't have fails without a
    // request.
    if (!files.some(({ path }) => path === file))
      throw new Error(`The skill "${name}" has no file "${file}".`);
    // Encoded as a whole: "docs/a b.md" becomes "docs%2Fa%20b.md", and a "&" or "#" in a name
    // can't cut the query short.
    const path = `/desktop/skills/${encodeURIComponent(id)}/file?path=${encodeURIComponent(file)}`;
    const { text, contentType } = (await this.#get(path)) as {
      readonly text: string | null;
      readonly contentType: string;
    };
    // Only null is replaced by the sentence; a file whose text is empty answers with that empty
    // text.
    return text ?? `${file} (${contentType}) has no text the agent can read.`;
  }
}
