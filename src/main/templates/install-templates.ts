// Answers pages about templates, and keeps the menu's list of them.
import type { Documents } from '#main/documents/install-documents.ts';
import type { Happened } from '#main/windows/happened.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages, Shell } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { answerAttachedTemplate } from './answer-attached-template.ts';
import { PersonalTemplates } from './personal-templates.ts';
import { saveAsTemplate } from './save-as-template.ts';
import { templateFilters } from './template-format.ts';
import { templatePicture } from './template-pictures.ts';

export interface TemplatesHost {
  readonly messages: Messages;
  readonly shell: { readonly dialogs: Shell['dialogs']; readonly system: Pick<Shell['system'], 'open'> };
  readonly documents: Pick<Documents, 'desk' | 'consent' | 'edited' | 'openGiven'>;
  readonly happened: Pick<Happened, 'templatesChanged' | 'windowFocused'>;
  /** The person's folder for templates; it needn't be there. */
  readonly folder: string;
  /** The address of a presentation's first slide as a picture. */
  readonly firstSlide: (path: string) => Promise<string | null>;
}

export interface Templates {
  /** Reads the folder again. */
  refresh(): Promise<void>;
  openFolder(): Promise<void>;
}

/**
 * All handlers share one `PersonalTemplates` and one store of pictures. Requests that name a
 * template by its path are held against the list as last read, so a page can't reach other files
 * through them.
 */
export function installTemplates({
  messages,
  shell,
  documents,
  happened,
  folder,
  firstSlide,
}: TemplatesHost): Templates {
  const { desk, consent } = documents;
  const templates = new PersonalTemplates(folder);
  // Holds promises, not results, so requests for the same path share one rendering even while it
  // is still running. A null answer is kept as well, until the list changes.
  const pictures = new Map<string, Promise<string | null>>();
  // By the time this is called the new list is in place. Pictures go first, since a template can
  // change under the same path and pages may ask again once they are told.
  templates.changed = () => {
    pictures.clear();
    happened.templatesChanged.emit(templates.list());
    desk.senders.send(IPC.templatesChanged, undefined);
  };
  const known = (path: string) => templates.list().find(each => each.path === path);
  const openFolder = async () => {
    try {
      await shell.system.open(await templates.makeFolder());
      // Reading again also starts the watcher, which couldn't be set on a folder that wasn't
      // there.
      await templates.refresh();
    } catch (error) {
      console.error('[templates] personal templates folder', error);
    }
  };

  // Catches what the watcher misses, such as a folder that was made after the last reading.
  happened.windowFocused.subscribe(() => void templates.refresh());
  messages.answer(IPC.templates, () => templates.refresh());
  messages.answer(IPC.templatePicture, ({ path }) => {
    const template = known(path);
    if (!template) return null;
    const picture = pictures.get(path) ?? templatePicture(template, firstSlide);
    pictures.set(path, picture);
    return picture;
  });
  messages.answer(IPC.useTemplate, async ({ path }, { window }) => {
    if (known(path)) await documents.openGiven([path], window);
  });
  messages.answer(IPC.browseTemplates, async (_, { window }) => {
    // The dialog starts in the person's folder only if a fresh reading finds a template there.
    const hasOwn = (await templates.refresh()).length > 0;
    const chosen = await shell.dialogs.open(window, {
      title: tr('New from Template'),
      button: tr('Create'),
      filters: templateFilters(),
      ...(hasOwn ? { folder: templates.folder } : {}),
    });
    if (chosen.length > 0) await documents.openGiven(chosen, window);
  });
  messages.answer(IPC.openTemplatesFolder, openFolder);
  messages.answer(IPC.saveTemplate, async (work, { window }) => {
    const { document, bytes } = await documents.edited(work, window);
    // The folder may be made just for the dialog. `drop` removes only empty folders, so a template
    // saved inside keeps it.
    const { folder: offered, drop } = await templates.offerFolder();
    try {
      return await saveAsTemplate(desk, document, bytes, offered);
    } finally {
      // Runs after a cancelled or failed save too, and before the refresh, which then sees the
      // folder as it was left.
      await drop();
      await templates.refresh();
    }
  });
  answerAttachedTemplate(messages, desk.registry, consent);

  return {
    refresh: async () => void (await templates.refresh()),
    openFolder,
  };
}
