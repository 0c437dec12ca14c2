// Channels of Settings ▸ Automations.
import type { Automation, AutomationInput } from '#shared/agent/automations.ts';
import { event, request } from '#shared/channels/channel.ts';

/**
 * Lets a page fetch, change and start automations. The change event carries the whole list, not a
 * difference. Saving takes an optional id, but its answer always has one.
 */
export const automationChannels = {
  listAutomations: request<void, readonly Automation[]>('automations:list'),
  automationsChanged: event<readonly Automation[]>('automations:changed'),
  saveAutomation: request<AutomationInput, Automation>('automations:save'),
  deleteAutomation: request<{ readonly id: string }, void>('automations:delete'),
  runAutomation: request<{ readonly id: string }, void>('automations:run'),
};
