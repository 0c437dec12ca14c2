// Channels of a slide show on two displays: the slides fill one of them, and the presenter's window keeps the other.
import { event, message, request } from './channel.ts';

export const audienceChannels = {
  /** Opens a window for the slides on another display; false when there is none. Both pages speak over `road`. */
  openAudience: request<{ readonly road: string }, boolean>('audience:open'),
  closeAudience: message<void>('audience:close'),
  /** That window is gone: somebody closed it, or its display was unplugged. */
  audienceClosed: event<void>('audience:closed'),
};
