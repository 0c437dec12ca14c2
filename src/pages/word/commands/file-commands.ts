// Other files and the document: text that comes from one, and the design that new documents take over.
import { kestro } from '#bridge/kestro.ts';
import { insertFile } from '#docx/edit/clipboard/insert-file.ts';
import { protectionOf } from '#docx/edit/review/protection/protection.ts';
import { always, commandTable } from '#pages/shared/commands/command-table.ts';
import { large } from '#pages/shared/commands/ribbon-controls.ts';
import { openDocumentProperties } from '#pages/shared/dialogs/document-properties.ts';
import { showCompatibility } from '#pages/word/output/compatibility.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { editable } from './command-list.ts';

/**
 * Rows without a `now` have only the facts of `editable` to go by. Looking at properties or
 * compatibility and keeping the design carry `always`, because they don't begin with a change to
 * this document's text.
 */
export const fileCommands = commandTable(
  editable,
  [
    {
      id: 'insert.file',
      label: tr('Text from File…'),
      icon: 'DocumentArrowLeft',
      run: ({ view }) => chooseFile(view),
    },
    {
      id: 'file.properties',
      label: tr('Properties…'),
      icon: 'Info',
      now: always,
      run: ({ view }) => openProperties(view),
    },
    {
      id: 'file.compatibility',
      label: tr('Check Compatibility…'),
      now: always,
      run: ({ view }) => showCompatibility(view),
    },
    {
      id: 'design.default',
      label: tr('Set as Default'),
      icon: 'Checkmark',
      now: always,
      run: ({ view }) => keepDesign(view),
    },
  ],
  { ribbon: { design: [{ label: tr('New Documents'), controls: [large('design.default')] }] } },
);

function openProperties(view: WordEditor): void {
  const { model } = view.session.document;
  // The pattern accepts exactly two cases: no protection, which becomes an empty string, and
  // 'trackedChanges'. Any other kind fails it, and the dialog then gets undefined in place of a
  // function that applies the edit.
  const isOpen = view.mayEdit && /^(?:trackedChanges)?$/.test(protectionOf(model) ?? '');
  openDocumentProperties(
    view,
    view.properties,
    [[tr('Pages'), String(view.pages.pages.count)]],
    isOpen ? edit => view.apply({ op: 'set_properties', ...edit }) : undefined,
  );
}

/** The text of another document, with the styles, lists and pictures that it needs. */
async function chooseFile(view: WordEditor): Promise<void> {
  // No answer ends the command quietly, while an answer with an error is thrown for the user to
  // read. The bytes are touched only after both checks, because the error form has to be ruled out
  // first.
  const file = await kestro().request(IPC.chooseInsertFile, undefined);
  if (!file) return;
  if ('error' in file) throw new UserFacingError(file.error);
  view.edit(tr('Insert File'), insertFile(file.bytes));
}

/** New documents begin with this one's styles, theme and lists. */
async function keepDesign(view: WordEditor): Promise<void> {
  const { package: pkg, part } = view.session.document.model;
  // Gives undefined both when there is no relationship of this kind and when its part is absent
  // from the package.
  const textOf = (kind: string) => {
    const name = pkg.related(part, kind);
    return name !== undefined && pkg.has(name) ? new TextDecoder().decode(pkg.bytes(name)) : undefined;
  };
  // The names on the left must stay in the order of the kinds on the right.
  const [styles, theme, numbering] = ['styles', 'theme', 'numbering'].map(textOf);
  // Styles are required; a missing theme or numbering is simply left out of the request.
  if (styles === undefined) throw new UserFacingError(tr('This document has no styles of its own.'));
  await kestro().request(IPC.setDesignDefaults, {
    styles,
    ...(theme && { theme }),
    ...(numbering && { numbering }),
  });
  // Reached only once the request has succeeded; a rejected one leaves the function before this
  // message.
  view.host.notify(tr('New documents will look like this one.'));
}
