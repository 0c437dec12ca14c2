// The channels on which the main process asks windows what the person looks at.
import type { SeenDocument } from '#shared/agent/user-view.ts';
import { event, message } from '#shared/channels/channel.ts';

export const userViewChannels = {
  userViewRequest: event<{ readonly requestId: string }>('user-view:request'),
  userViewReply: message<{ readonly requestId: string; readonly documents: readonly SeenDocument[] }>(
    'user-view:reply',
  ),
};
