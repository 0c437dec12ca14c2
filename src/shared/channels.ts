// The table of all channels. Each room keeps its own in `channels/`.
import { accountChannels } from './channels/agent/account.ts';
import { artifactChannels } from './channels/agent/artifacts.ts';
import { automationChannels } from './channels/agent/automations.ts';
import { chatChannels } from './channels/agent/chat.ts';
import { modelChannels } from './channels/agent/models.ts';
import { projectChannels } from './channels/agent/projects.ts';
import { serverChannels } from './channels/agent/servers.ts';
import { skillChannels } from './channels/agent/skills.ts';
import { userViewChannels } from './channels/agent/user-view.ts';
import { webTabChannels } from './channels/agent/web-tabs.ts';
import { audienceChannels } from './channels/audience.ts';
import { comparingChannels } from './channels/documents/comparing.ts';
import { deckChannels } from './channels/documents/decks.ts';
import { documentChannels } from './channels/documents/documents.ts';
import { linkedFileChannels } from './channels/documents/linked-files.ts';
import { otherDeckChannels } from './channels/documents/other-decks.ts';
import { recentChannels } from './channels/documents/recent.ts';
import { templateChannels } from './channels/documents/templates.ts';
import { wordStoreChannels } from './channels/documents/word-stores.ts';
import { exportChannels } from './channels/export.ts';
import { clipChannels } from './channels/media/clips.ts';
import { fontChannels } from './channels/media/fonts.ts';
import { pickedFileChannels } from './channels/media/picked-files.ts';
import { pictureChannels } from './channels/media/pictures.ts';
import { uploadChannels } from './channels/media/uploads.ts';
import { sendingChannels } from './channels/sending.ts';
import { settingsChannels } from './channels/settings.ts';
import { spellingChannels } from './channels/spelling.ts';
import { updateChannels } from './channels/updates.ts';
import { windowChannels } from './channels/window.ts';

/**
 * Merges the channel groups into one flat object, so code can reach any channel by its key alone,
 * as in IPC.accountState, whichever group declares it. The type is inferred from the spreads, so
 * each entry keeps the request and answer types given in its group. Keys must therefore be unique
 * across all groups: when two share one, the group spread later silently replaces the earlier
 * entry, and the compiler doesn't report it. The channel texts, such as 'account:state', aren't
 * compared here either, so their prefixes have to keep them apart. A new group is missing from the
 * table until it is both imported and spread.
 */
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
