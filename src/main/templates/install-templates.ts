// Answers pages about templates, and keeps the menu's list of them.
import type { Desk } from '#main/documents/registry/desk.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import type { TemplateEntry } from '#shared/channels/templates.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages, Shell, WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { PersonalTemplates } from './personal-templates.ts';
import { saveAsTemplate } from './save-as-template.ts';
import { templateFilters } from './template-format.ts';
import { templatePicture } from './template-pictures.ts';

export interface TemplatesHost {
  readonly messages: Messages;
  readonly shell: { readonly dialogs: Shell['dialogs']; readonly system: Pick<Shell['system'], 'open'> };
  readonly desk: Desk;
  /** The person's folder for templates; it needn't be there. */
  readonly folder: string;
  /** Opens files that the person chose: of a template, a new document. */
  readonly openGiven: (paths: readonly string[], window: WindowId) => Promise<void>;
  /** The address of a presentation's first slide as a picture. */
  readonly firstSlide: (path: string) => Promise<string | null>;
  readonly changed: (templates: readonly TemplateEntry[]) => void;
}

export interface Templates {
  /** Reads the folder again: at the start, and when a window comes to the front. */
  refresh(): Promise<void>;
  openFolder(): Promise<void>;
  /** Keeps a document as a template that the person names; `document` holds its unsaved edits. */
  keep(doc: DocumentRecord, document: Uint8Array): Promise<boolean>;
}

export function installTemplates(host: TemplatesHost): Templates {
  const { messages, shell, desk, openGiven } = host;
  const templates = new PersonalTemplates(host.folder);
  const pictures = new Map<string, Promise<string | null>>();
  templates.changed = () => {
    pictures.clear();
    host.changed(templates.list());
    desk.senders.send(IPC.templatesChanged, undefined);
  };
  const known = (path: string) => templates.list().find(each => each.path === path);
  const openFolder = async () => {
    try {
      await shell.system.open(await templates.makeFolder());
      await templates.refresh();
    } catch (error) {
      console.error('[templates] personal templates folder', error);
    }
  };

  messages.answer(IPC.templates, () => templates.refresh());
  messages.answer(IPC.templatePicture, ({ path }) => {
    const template = known(path);
    if (!template) return null;
    const picture = pictures.get(path) ?? templatePicture(template, host.firstSlide);
    pictures.set(path, picture);
    return picture;
  });
  messages.answer(IPC.useTemplate, async ({ path }, { window }) => {
    if (known(path)) await openGiven([path], window);
  });
  messages.answer(IPC.browseTemplates, async (_, { window }) => {
    const hasOwn = (await templates.refresh()).length > 0;
    const chosen = await shell.dialogs.open(window, {
      title: tr('New from Template'),
      button: tr('Create'),
      filters: templateFilters(),
      ...(hasOwn ? { folder: templates.folder } : {}),
    });
    if (chosen.length > 0) await openGiven(chosen, window);
  });
  messages.answer(IPC.openTemplatesFolder, openFolder);

  return {
    refresh: async () => void (await templates.refresh()),
    openFolder,
    async keep(doc, document) {
      const isKept = await saveAsTemplate(desk, doc, document, await templates.makeFolder());
      if (isKept) await templates.refresh();
      return isKept;
    },
  };
}
