// Channels of the models that a person connects. Keys go in, and never come back.
import type { Effort, ProviderId } from '#shared/models.ts';
import { event, request } from './channel.ts';

export interface ProviderStatus {
  readonly provider: ProviderId;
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
}

export const modelChannels = {
  modelSettings: request<void, ModelSettings>('models:settings'),
  modelSettingsChanged: event<ModelSettings>('models:changed'),
  /** Asks the provider one question first: a key that it refuses isn't kept. An empty key removes the kept one. */
  setApiKey: request<{ readonly provider: ProviderId; readonly key: string }, void>('models:set-key'),
  changeModelSettings: request<
    Partial<Pick<ModelSettings, 'defaultModel' | 'defaultEffort' | 'maxConcurrent'>>,
    void
  >('models:change'),
};
