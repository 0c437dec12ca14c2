// Whether documents are saved without being told to: the same for all windows.
import { event, request } from './channel.ts';

export const autoSaveChannels = {
  autoSave: request<void, boolean>('auto-save:get'),
  setAutoSave: request<boolean, void>('auto-save:set'),
  autoSaveChanged: event<boolean>('auto-save:changed'),
};
