// The two models of an account, as its organization has them.
import type { Tier } from '#shared/agent/models.ts';
import type { AccountSession } from './account-session.ts';
import { askService } from './backend.ts';

export interface ModelInfo {
  /** `openai`, `anthropic` or another one. */
  readonly family: string;
  /** As its provider calls it. */
  readonly model: string;
}

export interface KestroModels extends Readonly<Record<Tier, ModelInfo>> {
  readonly organizationId: string | null;
}

/**
 * The fallback to an empty record lets null or undefined fail the check instead of throwing. Only
 * the types are tested, so an empty string passes.
 */
const isInfo = (value: unknown): value is ModelInfo => {
  const { family, model } = (value ?? {}) as Partial<ModelInfo>;
  return typeof family === 'string' && typeof model === 'string';
};

/**
 * An answer 59,999 ms old is given again without a request; at 60,000 ms the service is asked
 * anew.
 */
const freshMs = 60_000;
const timeoutMs = 10_000;

export class AccountModels {
  readonly #session: AccountSession;
  /**
   * Kept with its owner, which names user and organization, so that after a switch the former
   * one's models don't show.
   */
  #known: { readonly owner: string; readonly at: number; readonly models: KestroModels } | undefined;

  constructor(session: AccountSession) {
    this.#session = session;
  }

  /** As last known, without asking. */
  kestroModels(): KestroModels | undefined {
    return this.#known?.owner === this.#session.owner ? this.#known?.models : undefined;
  }

  /** Nothing when signed out, or when the service doesn't tell; the last answer while it can't be reached. */
  async refreshKestroModels(): Promise<KestroModels | undefined> {
    const { owner, target } = this.#session;
    const before = this.kestroModels();
    if (before && Date.now() - this.#known!.at < freshMs) return before;
    try {
      const token = await this.#session.backendAccessToken();
      // Getting the token takes time, in which the person may sign out or switch; what is known
      // for the present owner is answered then.
      if (this.#session.owner !== owner) return this.kestroModels();
      if (!token || !target || !owner) return this.#forget();
      const { status, ok, body } = await askService('/desktop/llm/models', target.apiUrl, {
        token,
        timeoutMs,
      });
      if (this.#session.owner !== owner) return this.kestroModels();
      // Only a 404 drops the known models here. Another refusal, such as a 500, is read as an
      // empty record, fails the check below and leaves them in place.
      if (status === 404) return this.#forget();
      const { smart, fast, organizationId } = (ok ? (body ?? {}) : {}) as Readonly<Record<string, unknown>>;
      if (!isInfo(smart) || !isInfo(fast)) return this.kestroModels();
      const models = {
        smart,
        fast,
        organizationId: typeof organizationId === 'string' ? organizationId : null,
      };
      this.#known = { owner, at: Date.now(), models };
      return models;
    } catch {
      // A token or an answer that couldn't be had ends here, since both calls throw when the
      // service isn't reached.
      return this.kestroModels();
    }
  }

  #forget(): undefined {
    this.#known = undefined;
    return undefined;
  }
}
