// Headers and footers: opened, filled, and told apart by page and section. What stands behind all pages, too.
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import type { HeaderOrFooter } from '#docx/edit/sections/headers/edit-header.ts';
import { type HeaderBlock, insertHeaderBlock } from '#docx/edit/sections/headers/header-blocks.ts';
import { isLinked, linkHeader } from '#docx/edit/sections/headers/header-setup.ts';
import { addPageNumber, removePageNumbers } from '#docx/edit/sections/headers/page-number.ts';
import { command } from '#pages/shared/commands/command.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { openPageBorders } from '#pages/word/dialogs/page-dialog.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

const blocks: readonly (readonly [HeaderBlock, string])[] = [
  ['columns', tr('Three Columns')],
  ['titleAndNumber', tr('Title and Page Number')],
  ['number', tr('Page Number in the Middle')],
  ['numberOfPages', tr('Page X of Y')],
  ['line', tr('Title and Number over a Line')],
  ['band', tr('Title and Number on a Band')],
];
export const headerBlockCommands = blocks.map(([block]) => `header.block.${block}`);

/** Ready-made ones for a page whose header or footer isn't open yet. */
export const readyCommands = (side: HeaderOrFooter): readonly string[] => [
  ...blocks.map(([block]) => `${side}.ready.${block}`),
  '',
  `${side}.edit`,
  `${side}.remove`,
];

export const pageNumberCommands = [
  'pageNumber.top',
  'pageNumber.bottom',
  'pageNumber.here',
  '',
  'header.numberFormat',
  'pageNumber.remove',
];

const watermarks: readonly (readonly [string, string])[] = [
  ['draft', tr('DRAFT')],
  ['confidential', tr('CONFIDENTIAL')],
  ['copy', tr('DO NOT COPY')],
  ['urgent', tr('URGENT')],
  ['sample', tr('SAMPLE')],
];
export const watermarkCommands = [
  ...watermarks.map(([id]) => `watermark.${id}`),
  'watermark.custom',
  '',
  'watermark.none',
];

const formats = [
  { value: 'decimal', label: '1, 2, 3' },
  { value: 'lowerRoman', label: 'i, ii, iii' },
  { value: 'upperRoman', label: 'I, II, III' },
  { value: 'lowerLetter', label: 'a, b, c' },
  { value: 'upperLetter', label: 'A, B, C' },
  { value: 'numberInDash', label: '- 1 -, - 2 -' },
];

function openNumberFormat(view: WordView): void {
  const { pageNumberFormat = 'decimal', pageNumberStart } = view.section ?? {};
  const groups = [
    {
      fields: [
        {
          id: 'format',
          label: tr('Number format'),
          kind: 'choice',
          value: pageNumberFormat,
          choices: formats,
        },
        { id: 'anew', label: tr('Start anew'), kind: 'switch', value: pageNumberStart !== undefined },
        { id: 'start', label: tr('Start at'), kind: 'number', value: pageNumberStart ?? 1, most: 32767 },
      ] as const,
    },
  ];
  openForm(view, tr('Page Number Format'), groups, changed => {
    if (Object.keys(changed).length === 0) return;
    const { format, start, anew = start !== undefined || pageNumberStart !== undefined } = changed;
    const first = anew ? Math.round(Number(start ?? pageNumberStart ?? 1)) : null;
    const numbering = { ...(format !== undefined && { format: String(format) }), start: first };
    view.stories.setUpPages(tr('Page Number Format'), { numbering });
  });
}

/** A page's header may be another story once pages differ. */
function reopen(view: WordView): void {
  const side = view.stories.header?.side;
  if (side) view.stories.openHeader(side);
}

export const headerCommands: CommandArea = view => {
  const enabled = !view.readOnly;
  const { header } = view.stories;
  const { model } = view.session.document;
  const titlePage = view.section?.titlePage === true;
  const differs = model.differentOddEvenPages === true;
  const linked = header !== undefined && isLinked(model, header);
  const mark = (text: string | undefined) => view.apply({ op: 'set_watermark', text: text ?? null });
  const number = (id: string, label: string, run: () => void) =>
    command(`pageNumber.${id}`, label, run, { enabled, icon: 'DocumentPageNumber' });
  const numberPages = (side: HeaderOrFooter) => {
    view.stories.openHeader(side);
    view.editOnce(tr('Page Number'), addPageNumber('center'));
  };
  return [
    command('header.edit', tr('Edit Header'), () => view.stories.openHeader('header'), {
      icon: 'DocumentHeader',
    }),
    command('footer.edit', tr('Edit Footer'), () => view.stories.openHeader('footer'), {
      icon: 'DocumentFooter',
    }),
    number('top', tr('Top of Page'), () => numberPages('header')),
    number('bottom', tr('Bottom of Page'), () => numberPages('footer')),
    command('pageNumber.here', tr('At the Caret'), () => view.apply({ op: 'insert_page_number' }), {
      enabled,
      icon: 'DocumentPageNumber',
      shortcut: 'Alt+Shift+P',
    }),
    number('remove', tr('Remove Page Numbers'), () => {
      const margins = storiesOf(model).filter(({ address }) => address === 'hdr' || address === 'ftr');
      const command = removePageNumbers;
      view.editStories(
        tr('Remove Page Numbers'),
        margins.map(story => ({ story, command })),
      );
    }),
    command('header.numberFormat', tr('Page Number Format…'), () => openNumberFormat(view), {
      icon: 'TextNumberFormat',
      enabled,
    }),
    ...blocks.map(([block, label]) =>
      command(`header.block.${block}`, label, () => view.edit(label, insertHeaderBlock(block)), {
        enabled: enabled && header !== undefined,
      }),
    ),
    ...(['header', 'footer'] as const).flatMap(side => [
      ...blocks.map(([block, label]) =>
        command(
          `${side}.ready.${block}`,
          label,
          () => {
            view.stories.openHeader(side);
            view.editOnce(label, insertHeaderBlock(block));
          },
          { enabled },
        ),
      ),
      command(
        `${side}.remove`,
        side === 'header' ? tr('Remove Header') : tr('Remove Footer'),
        () => view.apply({ op: 'set_header', side, text: '' }),
        { enabled },
      ),
    ]),
    command(
      'header.firstPage',
      tr('Different First Page'),
      () => {
        view.stories.setUpPages(tr('Different First Page'), { titlePage: !titlePage });
        reopen(view);
      },
      { enabled, checked: titlePage },
    ),
    command(
      'header.evenPages',
      tr('Different Odd & Even Pages'),
      () => {
        view.apply({ op: 'differ_even_pages', on: !differs });
        reopen(view);
      },
      { enabled, checked: differs },
    ),
    command(
      'header.linked',
      tr('Link to Previous'),
      () => {
        if (!header) return;
        const place = view.caretPage;
        view.stories.close();
        view.editOnce(tr('Link to Previous'), linkHeader(header, !linked));
        view.lookAt(place);
        view.stories.openHeader(header.side);
      },
      { enabled: enabled && header !== undefined && header.section > 0, checked: linked, icon: 'Link' },
    ),
    command('header.previous', tr('Previous Section'), () => void view.stories.openBeside(-1), {
      icon: 'ArrowUp',
      enabled: header !== undefined && header.section > 0,
    }),
    command('header.next', tr('Next Section'), () => void view.stories.openBeside(1), {
      icon: 'ArrowDown',
      enabled: header !== undefined && header.section < (model.sections?.length ?? 1) - 1,
    }),
    command('header.close', tr('Close Header and Footer'), () => void view.stories.close(), {
      icon: 'DismissCircle',
      enabled: !view.stories.isBody,
    }),
    ...watermarks.map(([id, text]) => command(`watermark.${id}`, text, () => mark(text), { enabled })),
    command(
      'watermark.custom',
      tr('Custom Watermark…'),
      () => {
        const text = { id: 'text', label: tr('Text'), kind: 'text', value: '' } as const;
        openForm(view, tr('Watermark'), [{ fields: [text] }], ({ text }) => text && mark(String(text)));
      },
      { enabled },
    ),
    command('watermark.none', tr('Remove Watermark'), () => mark(undefined), { enabled }),
    command(
      'page.color',
      tr('Page Color'),
      value => {
        const color = value && value !== 'none' ? value.split(':').at(-1) : undefined;
        view.apply({ op: 'set_page_color', color: color ?? null });
      },
      { icon: 'ColorBackground', enabled, value: model.pageColor ?? 'none' },
    ),
    command(
      'page.borders',
      tr('Page Borders'),
      () => {
        if (view.section) openPageBorders(view, view.section);
      },
      { icon: 'DocumentBorder', enabled: enabled && view.section !== undefined },
    ),
  ];
};
