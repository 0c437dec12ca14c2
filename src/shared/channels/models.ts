// Channels of the models that a person connects. Keys go in, and never come back.
import type { Effort, ProviderId } from '#shared/models.ts';
import { event, request } from './channel.ts';

/** How a provider knows the person. */
export type SignIn = 'api-key' | 'chatgpt';

export interface ProviderStatus {
  readonly provider: ProviderId;
  /** The sign-in in force. */
  readonly auth: SignIn;
  readonly hasKey: boolean;
  /** There where the person can sign in with their browser; `account` is who did. */
  readonly browser?: { readonly isSignedIn: boolean; readonly account: string | null };
  readonly ready: boolean;
  /** Why it can't be used, and what to do. */
  readonly problem: string | null;
  /** The key rests in a file that only the person can read, but not encrypted. */
  readonly isPlain: boolean;
}

export interface ModelSettings {
  readonly providers: readonly ProviderStatus[];
  /** New chats begin with them. */
  readonly defaultModel: string;
  readonly defaultEffort: Effort;
  readonly maxConcurrent: number;
  /** The application goes on for turns and automations when all windows are closed. */
  readonly runsUnseen: boolean;
}

export const modelChannels = {
  modelSettings: request<void, ModelSettings>('models:settings'),
  modelSettingsChanged: event<ModelSettings>('models:changed'),
  /** Asks the provider one question first: a key that it refuses isn't kept. An empty key removes the kept one. */
  setApiKey: request<{ readonly provider: ProviderId; readonly key: string }, void>('models:set-key'),
  /** Settles when the person has signed in, in their browser. */
  signInWithBrowser: request<void, void>('models:sign-in'),
  cancelSignIn: request<void, void>('models:cancel-sign-in'),
  signOut: request<void, void>('models:sign-out'),
  chooseSignIn: request<{ readonly provider: ProviderId; readonly auth: SignIn }, void>(
    'models:choose-sign-in',
  ),
  changeModelSettings: request<
    Partial<Pick<ModelSettings, 'defaultModel' | 'defaultEffort' | 'maxConcurrent' | 'runsUnseen'>>,
    void
  >('models:change'),
};
