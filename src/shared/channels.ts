// The table of all channels. Each room keeps its own in `channels/`.
import { accountChannels } from './channels/account.ts';
import { artifactChannels } from './channels/artifacts.ts';
import { audienceChannels } from './channels/audience.ts';
import { automationChannels } from './channels/automations.ts';
import { chatChannels } from './channels/chat.ts';
import { clipChannels } from './channels/clips.ts';
import { comparingChannels } from './channels/comparing.ts';
import { deckChannels } from './channels/decks.ts';
import { documentChannels } from './channels/documents.ts';
import { exportChannels } from './channels/export.ts';
import { fontChannels } from './channels/fonts.ts';
import { linkedFileChannels } from './channels/linked-files.ts';
import { modelChannels } from './channels/models.ts';
import { otherDeckChannels } from './channels/other-decks.ts';
import { pickedFileChannels } from './channels/picked-files.ts';
import { pictureChannels } from './channels/pictures.ts';
import { projectChannels } from './channels/projects.ts';
import { recentChannels } from './channels/recent.ts';
import { sendingChannels } from './channels/sending.ts';
import { serverChannels } from './channels/servers.ts';
import { settingsChannels } from './channels/settings.ts';
import { skillChannels } from './channels/skills.ts';
import { spellingChannels } from './channels/spelling.ts';
import { templateChannels } from './channels/templates.ts';
import { updateChannels } from './channels/updates.ts';
import { uploadChannels } from './channels/uploads.ts';
import { userViewChannels } from './channels/user-view.ts';
import { webTabChannels } from './channels/web-tabs.ts';
import { windowChannels } from './channels/window.ts';
import { wordStoreChannels } from './channels/word-stores.ts';

export const IPC = {
  ...accountChannels,
  ...artifactChannels,
  ...audienceChannels,
  ...automationChannels,
  ...chatChannels,
  ...clipChannels,
  ...comparingChannels,
  ...deckChannels,
  ...documentChannels,
  ...exportChannels,
  ...fontChannels,
  ...linkedFileChannels,
  ...modelChannels,
  ...otherDeckChannels,
  ...pickedFileChannels,
  ...pictureChannels,
  ...projectChannels,
  ...recentChannels,
  ...sendingChannels,
  ...serverChannels,
  ...settingsChannels,
  ...skillChannels,
  ...spellingChannels,
  ...templateChannels,
  ...updateChannels,
  ...uploadChannels,
  ...userViewChannels,
  ...webTabChannels,
  ...windowChannels,
  ...wordStoreChannels,
};
