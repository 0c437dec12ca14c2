// Newer versions of the application, as the window tells of them.
import { event, message } from './channel.ts';

export type UpdateState =
  | { readonly status: 'checking' }
  /** The part of the newer version that is here, from 0 to 1. */
  | { readonly status: 'loading'; readonly version: string; readonly done: number }
  | { readonly status: 'none'; readonly current: string }
  /** It takes the place of the running one when the application ends. */
  | { readonly status: 'ready'; readonly version: string; readonly current: string }
  | { readonly status: 'error'; readonly message: string };

export const updateChannels = {
  updateState: event<UpdateState>('update:state'),
  /** Ends the application and starts its newer version; unsaved work is asked about as ever. */
  restartForUpdate: message<void>('update:restart'),
};
