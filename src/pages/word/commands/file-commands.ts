// Other files and the document: text that comes from one, and the design that new documents take over.
import { kestro } from '#bridge/kestro.ts';
import { readDocumentProperties } from '#core/document-properties/package-properties.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { command } from '#pages/shared/commands/command.ts';
import { openDocumentProperties } from '#pages/shared/dialogs/document-properties.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const fileCommands: CommandArea = view => [
  command('insert.file', tr('Text from File…'), () => insertFile(view), {
    icon: 'DocumentArrowLeft',
    enabled: !view.readOnly,
  }),
  command(
    'file.properties',
    tr('Properties…'),
    () =>
      openDocumentProperties(
        view,
        readDocumentProperties(view.session.document.package),
        [[tr('Pages'), String(view.pages.pages.count)]],
        edit => view.apply({ op: 'set_properties', ...edit }),
      ),
    { icon: 'Info' },
  ),
  command('design.default', tr('Set as Default'), () => keepDesign(view), { icon: 'Checkmark' }),
];

/** The text of another document, with the styles, lists and pictures that it needs. */
async function insertFile(view: WordView): Promise<void> {
  const file = await kestro().request(IPC.chooseInsertFile, undefined);
  if (!file) return;
  if ('error' in file) throw new UserFacingError(file.error);
  view.edit(tr('Insert File'), pasteDocument(new OfficePackage(file.bytes)));
}

/** New documents begin with this one's styles, theme and lists. */
async function keepDesign(view: WordView): Promise<void> {
  const { package: pkg, part } = view.session.document.model;
  const textOf = (kind: string) => {
    const name = pkg.related(part, kind);
    return name !== undefined && pkg.has(name) ? new TextDecoder().decode(pkg.bytes(name)) : undefined;
  };
  const [styles, theme, numbering] = ['styles', 'theme', 'numbering'].map(textOf);
  if (styles === undefined) throw new UserFacingError(tr('This document has no styles of its own.'));
  await kestro().request(IPC.setDesignDefaults, {
    styles,
    ...(theme && { theme }),
    ...(numbering && { numbering }),
  });
  view.host.notify(tr('New documents will look like this one.'));
}
