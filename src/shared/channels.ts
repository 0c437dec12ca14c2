// The table of all channels. Each room keeps its own in `channels/`.
import { documentChannels } from './channels/documents.ts';
import { recentChannels } from './channels/recent.ts';
import { uploadChannels } from './channels/uploads.ts';
import { windowChannels } from './channels/window.ts';

export const IPC = { ...documentChannels, ...recentChannels, ...uploadChannels, ...windowChannels };
