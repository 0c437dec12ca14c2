// Channels of the models that a person connects. Keys go in, and never come back.
import type { Effort, Loadout, ProviderId } from '#shared/agent/models.ts';
import { event, request } from '#shared/channels/channel.ts';

/** How a provider knows the person. */
export type SignIn = 'account' | 'api-key' | 'chatgpt' | 'local-login';

/** The agents of model makers, which the logins of their programs need. */
export type HarnessId = 'claude' | 'codex';

export interface HarnessStatus {
  readonly state: 'missing' | 'installing' | 'installed';
  /** On the disk, in bytes. */
  readonly size: number;
  /** While it is installed, from 0 to 1. */
  readonly done?: number;
}

/** A profile of Claude Code or Codex on this computer. */
export interface LoginRecord {
  /** Its folder. */
  readonly id: string;
  readonly name: string;
  /** The folder as it is shown. */
  readonly folder: string;
  readonly signedIn: boolean;
  readonly email: string | null;
  readonly plan: string | null;
  readonly organization: string | null;
  /** Why it can't be used. */
  readonly problem: string | null;
  readonly billing?: 'subscription' | 'api';
  /** The cloud through which it reaches its models. */
  readonly via?: string | null;
  /** Its folder was found; only the agent's program can say more. */
  readonly isUnchecked?: boolean;
}

export interface ProviderStatus {
  readonly provider: ProviderId;
  /** The sign-in in force. */
  readonly auth: SignIn;
  readonly hasKey: boolean;
  readonly options: readonly SignIn[];
  /** Of their maker's program, on this computer. */
  readonly logins: readonly LoginRecord[];
  readonly login: string | null;
  /** There where a login needs it. */
  readonly harness?: HarnessStatus & { readonly id: HarnessId };
  /** There where the person can sign in with their browser; `account` is who did. */
  readonly browser?: { readonly isSignedIn: boolean; readonly account: string | null };
  readonly ready: boolean;
  /** Why it can't be used, and what to do. */
  readonly problem: string | null;
  /** The key rests in a file that only the person can read, but not encrypted. */
  readonly isPlain: boolean;
}

export interface ModelSettings {
  readonly loadout: Loadout;
  /** Models run in the agent of their maker where that is installed. */
  readonly usesVendorAgents: boolean;
  readonly providers: readonly ProviderStatus[];
  /** New chats begin with them. */
  readonly defaultModel: string;
  readonly defaultEffort: Effort;
  readonly maxConcurrent: number;
  /** The application goes on for turns and automations when all windows are closed. */
  readonly runsUnseen: boolean;
  /** It starts when the person logs in. */
  readonly opensAtLogin: boolean;
}

export const modelChannels = {
  modelSettings: request<void, ModelSettings>('models:settings'),
  modelSettingsChanged: event<ModelSettings>('models:changed'),
  /**
   * Asks the provider one question first: a key that it refuses isn't kept. An empty key removes the kept one. Answers what
   * a good key still lacks.
   */
  setApiKey: request<{ readonly provider: ProviderId; readonly key: string }, string | null>(
    'models:set-key',
  ),
  /** Settles when the person has signed in, in their browser. */
  signInWithBrowser: request<void, void>('models:sign-in'),
  cancelSignIn: request<void, void>('models:cancel-sign-in'),
  signOut: request<void, void>('models:sign-out'),
  chooseSignIn: request<{ readonly provider: ProviderId; readonly auth: SignIn }, void>(
    'models:choose-sign-in',
  ),
  changeModelSettings: request<
    Partial<
      Pick<ModelSettings, 'loadout' | 'usesVendorAgents' | 'maxConcurrent' | 'runsUnseen' | 'opensAtLogin'>
    >,
    void
  >('models:change'),
  /** Looks for logins of other programs. */
  findLogins: request<void, void>('models:find-logins'),
  chooseLogin: request<{ readonly provider: ProviderId; readonly login: string }, void>(
    'models:choose-login',
  ),
  /** Settles when the agent is there; it is some hundred megabytes large. */
  installHarness: request<{ readonly id: HarnessId }, void>('models:install-harness'),
  cancelHarness: request<{ readonly id: HarnessId }, void>('models:cancel-harness'),
  removeHarness: request<{ readonly id: HarnessId }, void>('models:remove-harness'),
  /** With the person's own model; null for a text that couldn't be translated. */
  translateTexts: request<
    { readonly texts: readonly string[]; readonly language: string },
    readonly (string | null)[]
  >('models:translate'),
};
