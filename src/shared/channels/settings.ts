// One road for all settings: a page reads them, changes some, and hears of changes that any window made.
import type { Settings } from '#shared/settings.ts';
import { event, request } from './channel.ts';

export const settingsChannels = {
  settings: request<void, Settings>('settings:get'),
  changeSettings: request<Partial<Settings>, void>('settings:change'),
  settingsChanged: event<Settings>('settings:changed'),
};
