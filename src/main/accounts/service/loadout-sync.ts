// Keeps the models that new work offers in step with the person's account.
import { sameLoadout, sanitizeLoadout } from '#main/accounts/providers/loadout.ts';
import { changePreferences, prefs } from '#main/accounts/providers/preferences.ts';
import type { Providers } from '#main/accounts/providers/providers.ts';
import type { SettingsFile } from '#main/files/stores/settings-file.ts';
import type { Loadout } from '#shared/agent/models.ts';
import { Turns } from '#shared/turns.ts';
import type { AccountSession, Bootstrap } from './account-session.ts';
import { askService } from './backend.ts';

export interface LoadoutHost {
  readonly session: AccountSession;
  readonly settings: SettingsFile;
  readonly providers: Pick<Providers, 'loadout' | 'onLoadoutEdited' | 'tell'>;
  /** The logins of other programs count as ready. */
  readonly loginsLookedUp: () => Promise<void>;
}

const syncMs = 15_000;

/**
 * Two events drive this: a new account record is weighed against the saved loadout, and an edit is
 * sent to the account. Both can end in `#store`, which saves what the account holds and marks it
 * as no longer changed here.
 */
export class LoadoutSync {
  readonly #host: LoadoutHost;
  /** Edits that come fast are sent one after the other. */
  readonly #sends = new Turns();
  /**
   * Compared by identity: a refresh that failed tells the listeners the same record again, and
   * that must not start another sync. It is set before the sync ends, so a failed one waits for a
   * new record.
   */
  #handled: Bootstrap | undefined;

  constructor(host: LoadoutHost) {
    this.#host = host;
  }

  /** Answers the call that ends it. */
  startLoadoutSync(): () => void {
    const { session, providers } = this.#host;
    const ends = [
      session.onAuthChange(({ status, bootstrap }) => {
        if (status !== 'signed-in' || !bootstrap || bootstrap === this.#handled) return;
        this.#handled = bootstrap;
        const synced = this.syncLoadout(bootstrap.modelLoadout);
        synced.catch(error => console.warn('[model-loadout] sync failed', error));
      }),
      providers.onLoadoutEdited(() => {
        this.#send().catch(error => console.warn('[model-loadout] send failed', error));
      }),
    ];
    return () => {
      for (const end of ends) end();
    };
  }

  async syncLoadout(accountLoadout: unknown): Promise<void> {
    const theirs = sanitizeLoadout(accountLoadout);
    const { loadout: saved, loadoutDirty, loadoutAccount } = prefs(this.#host.settings);
    const { owner = null } = this.#host.session;
    // What was changed here for another account isn't this one's.
    const isOurs = loadoutAccount === null || loadoutAccount === owner;
    // An unsent edit of this account goes before the account's loadout, even when that is newer;
    // so does sending when the account has no usable one.
    if (!theirs || (loadoutDirty && isOurs)) return this.#send();
    // Without unsent edits the later `updatedAt` wins, and a tie keeps the saved one. A loadout
    // saved for another account is replaced whatever its time.
    if (!saved || !isOurs || theirs.updatedAt > saved.updatedAt) await this.#store(theirs);
  }

  async #store(loadout: Loadout): Promise<void> {
    const { settings, session, providers } = this.#host;
    const loadoutAccount = session.owner ?? null;
    await changePreferences(settings, { loadout, loadoutDirty: false, loadoutAccount });
    await providers.tell();
  }

  /**
   * The loadout is read when the turn runs, not when the edit came, so a send that waited takes
   * the state of that moment.
   */
  #send(): Promise<void> {
    return this.#sends.run('send', () => this.sendOnce());
  }

  /** Never fails for a request that failed: the next change, or the next start, sends again. */
  async sendOnce(): Promise<void> {
    const { session, settings, providers } = this.#host;
    const token = session.sessionToken();
    if (!token || !session.target) return;
    if (!prefs(settings).loadout) await this.#host.loginsLookedUp();
    const { loadout } = providers;
    // The wait above may outlast the session, and the owner is unknown until the account's record
    // is there.
    if (!session.owner || session.sessionToken() !== token) return;
    const answer = await askService('/api/new/model-loadout', session.target.webUrl, {
      method: 'PUT',
      token,
      body: { loadout },
      timeoutMs: syncMs,
    }).catch(() => undefined);
    // The mark for unsent edits stays as it was, so a later sync can still send them.
    if (!answer) return;
    if (!answer.ok) {
      console.warn('[model-loadout] not saved to the account', answer.status);
      return;
    }
    const stored = sanitizeLoadout((answer.body as { readonly loadout?: unknown } | undefined)?.loadout);
    if (session.sessionToken() !== token || !stored) return;
    // If A was sent and the person changed it to B meanwhile, storing the answer to A would undo B
    // and clear its mark. B has its own send from the edit.
    if (sameLoadout(providers.loadout, loadout)) await this.#store(stored);
  }
}
