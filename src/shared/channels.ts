// The table of all channels. Each room keeps its own in `channels/`.
import { documentChannels } from './channels/documents.ts';

export const IPC = { ...documentChannels };
