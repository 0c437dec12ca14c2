// Pictures in headers and footers.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button } from '#pages/shared/commands/ribbon-controls.ts';
import type { FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { pickPictures } from '#pages/shared/pictures/picked-pictures.ts';
import { tr } from '#types/tr.ts';
import type { HeaderCode, Section } from '#xlsx/print/headers/header-codes.ts';
import { editable, type SheetNow } from './command-list.ts';

const texts: readonly (readonly [HeaderCode, string])[] = [
  ['oddHeader', tr('Header')],
  ['oddFooter', tr('Footer')],
  ['firstHeader', tr('Header of the first page')],
  ['firstFooter', tr('Footer of the first page')],
  ['evenHeader', tr('Header of even pages')],
  ['evenFooter', tr('Footer of even pages')],
];

const sections: readonly (readonly [Section, string])[] = [
  ['left', tr('Left')],
  ['center', tr('Center')],
  ['right', tr('Right')],
];

const choices = (entries: readonly (readonly [string, string])[]) =>
  entries.map(([value, label]) => ({ value, label }));

function openHeaderPicture({ view, client }: SheetNow): void {
  const place = async ({ text = 'oddHeader', section = 'center', what = 'insert' }: FormValues) => {
    const at = [text as HeaderCode, section as Section] as const;
    if (what === 'remove') return client.run('placeHeaderPicture', ...at);
    const [picture] = await pickPictures(false);
    if (picture) await client.run('placeHeaderPicture', ...at, picture);
  };
  const fields = [
    { id: 'text', label: tr('Where'), kind: 'choice', value: 'oddHeader', choices: choices(texts) },
    { id: 'section', label: tr('Part'), kind: 'choice', value: 'center', choices: choices(sections) },
    {
      id: 'what',
      label: tr('Picture'),
      kind: 'choice',
      value: 'insert',
      choices: choices([
        ['insert', tr('Insert from a file')],
        ['remove', tr('Remove')],
      ]),
    },
  ] as const;
  openForm(view, tr('Header Picture'), [{ fields }], place);
}

export const headerPictureCommands = commandTable(
  editable,
  [{ id: 'page.headerPicture', label: tr('Picture…'), icon: 'Image', run: openHeaderPicture }],
  {
    ribbon: {
      page: [{ label: tr('Header & Footer'), controls: [button('page.headerPicture', true)] }],
    },
  },
);
