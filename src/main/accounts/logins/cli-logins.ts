// The last look at the logins of other programs, and the one that is used.

import type { ProviderId } from '#shared/agent/models.ts';
import type { LoginRecord } from '#shared/channels/agent/models.ts';
import { findClaudeLogins } from './claude-logins.ts';
import { findCodexLogins } from './codex-logins.ts';
import { defaultProfile } from './profiles.ts';

export type LoginProvider = Extract<ProviderId, 'claude' | 'openai'>;

const againMs = 30_000;
const homes: Readonly<Record<LoginProvider, { readonly variable: string; readonly base: string }>> = {
  claude: { variable: 'CLAUDE_CONFIG_DIR', base: '.claude' },
  openai: { variable: 'CODEX_HOME', base: '.codex' },
};

export class CliLogins {
  /** Where Claude's program lies, once it is installed. */
  readonly #claudeBinary: () => string | undefined;
  readonly #changed: () => void;
  #logins: Readonly<Record<LoginProvider, readonly LoginRecord[]>> = { claude: [], openai: [] };
  #looking: Promise<void> | undefined;
  checkedAt: number | undefined;

  constructor(claudeBinary: () => string | undefined, changed: () => void) {
    this.#claudeBinary = claudeBinary;
    this.#changed = changed;
  }

  /** Empty before the first look. */
  loginsOf(provider: ProviderId): readonly LoginRecord[] {
    return provider === 'kestro' ? [] : this.#logins[provider];
  }

  refreshLogins(): Promise<void> {
    // Whoever asks during a look gets the promise of that look. It is cleared after a failure too,
    // so the next call starts afresh.
    this.#looking ??= this.#look().finally(() => {
      this.#looking = undefined;
    });
    return this.#looking;
  }

  async #look(): Promise<void> {
    // If either search fails, the old logins and the old time stay, and nothing is reported.
    const [claude, openai] = await Promise.all([findClaudeLogins(this.#claudeBinary()), findCodexLogins()]);
    const isSame = JSON.stringify(this.#logins) === JSON.stringify({ claude, openai });
    this.#logins = { claude, openai };
    // Read before the time is set. The first look is reported even if it finds nothing, when both
    // lists equal the empty ones from the start.
    const isFirst = this.checkedAt === undefined;
    this.checkedAt = Date.now();
    if (!isSame || isFirst) this.#changed();
  }

  /** Settles when there was a look at least once. */
  async loginsLookedUp(): Promise<void> {
    if (this.checkedAt === undefined) await this.refreshLogins();
  }

  /** Once a window has the keys again: the person may have signed in elsewhere. */
  lookAgain(): void {
    // Does nothing before the first look, nor within 30 seconds of the last one.
    if (this.checkedAt !== undefined && Date.now() - this.checkedAt > againMs)
      void this.refreshLogins().catch(error => console.warn('[cli-logins]', error));
  }

  /**
   * A saved choice wins unchecked, even if it isn't signed in. Otherwise only signed-in logins
   * count: the folder named by the environment, then the usual one, then the first not billed as
   * api, then the first. With /a on api and /b on a subscription, neither of them the usual or
   * named folder, /b is chosen.
   */
  chosenLogin(provider: LoginProvider, saved: string | undefined): string | undefined {
    if (saved) return saved;
    const { variable, base } = homes[provider];
    const signedIn = this.#logins[provider].filter(login => login.signedIn);
    const isAt = (folder: string | undefined) => signedIn.find(({ id }) => id === folder);
    const found =
      isAt(process.env[variable]) ??
      isAt(defaultProfile(base)) ??
      signedIn.find(({ billing }) => billing !== 'api') ??
      signedIn[0];
    return found?.id;
  }
}
