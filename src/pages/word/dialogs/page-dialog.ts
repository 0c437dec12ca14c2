// Page Setup: margins, paper, and what stands where on pages; columns and the line around pages.
import { isCaret } from '#docx/edit/document/positions.ts';
import type { PageSetup } from '#docx/edit/sections/page-setup.ts';
import { sectionCount } from '#docx/edit/sections/section-properties.ts';
import type { WordSection } from '#docx/model/section.ts';
import { choicesOf, type FormField, type FormValues, lengthField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SetupExtent } from '#pages/word/view/stories.ts';
import { themeColors } from '#pages/word/view/theme-colors.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';

/**
 * The first of each pair is the id of the field, the key in the page's measures and the name of
 * the margin that setupOf hands on.
 */
const sides = [
  ['top', tr('Top')],
  ['bottom', tr('Bottom')],
  ['left', tr('Left')],
  ['right', tr('Right')],
] as const;
const distances = [
  ['header', tr('Header from edge')],
  ['footer', tr('Footer from edge')],
] as const;

const places = [
  { value: 'top', label: tr('Top') },
  { value: 'center', label: tr('Center') },
  { value: 'both', label: tr('Justified') },
  { value: 'bottom', label: tr('Bottom') },
];

const orientations = [
  { value: 'portrait', label: tr('Portrait') },
  { value: 'landscape', label: tr('Landscape') },
];

/**
 * Paper as wide as it is high counts as portrait.
 */
const orientationOf = ({ width, height }: { readonly width: number; readonly height: number }) =>
  width > height ? 'landscape' : 'portrait';

/** What a change of pages is meant for, as far as there is a choice. */
function extentField(view: WordRooms): Extract<FormField, { kind: 'choice' }> {
  const { selection, session, stories } = view;
  const hasSections = sectionCount(session.document) > 1;
  // The last item of each row tells whether the choice is offered. Selected text and from here on
  // exclude each other, as one needs a selection and the other a bare caret, and both need the
  // body. The whole document is there in every case, so the list is never empty.
  const choices: readonly (readonly [SetupExtent, string, boolean])[] = [
    ['section', tr('This section'), hasSections],
    ['selection', tr('Selected text'), stories.isBody && !isCaret(selection)],
    ['following', tr('From here on'), stories.isBody && isCaret(selection)],
    ['document', tr('Whole document'), true],
  ];
  // With several sections a change is meant for this one at first. With a single section that
  // choice is missing, so the value has to be the whole document.
  return {
    id: 'extent',
    label: tr('Apply to'),
    kind: 'choice',
    value: hasSections ? 'section' : 'document',
    choices: choicesOf(choices.filter(([, , isOffered]) => isOffered)),
  };
}

export function openPageSetup(view: WordRooms, section: WordSection): void {
  const { page, gutter = 0, titlePage = false, verticalAlign = 'top' } = section;
  const extent = extentField(view);
  // Serves the margins as well as the distances of header and footer, as all of them are lengths
  // in the same record of the page.
  const far = (
    names: readonly (readonly ['top' | 'bottom' | 'left' | 'right' | 'header' | 'footer', string])[],
  ) =>
    names.map(([side, label]) =>
      // Text may reach into a header, but not over the sides of the paper.
      lengthField(side, label, page[side], side === 'top' || side === 'bottom' ? -1584 : 0),
    );
  const groups = [
    { label: tr('Margins'), fields: [...far(sides), lengthField('gutter', tr('Gutter'), gutter)] },
    {
      label: tr('Paper'),
      fields: [
        {
          id: 'orientation',
          label: tr('Orientation'),
          kind: 'choice',
          value: orientationOf(page),
          choices: orientations,
          // Turning the paper swaps its lengths in the fields at once: 612 by 792 becomes 792 by
          // 612.
          sets: (_, { width, height }) => ({ width: height, height: width }),
        } satisfies FormField,
        lengthField('width', tr('Width'), page.width),
        lengthField('height', tr('Height'), page.height),
      ],
    },
    {
      label: tr('Layout'),
      fields: [
        ...far(distances),
        {
          id: 'verticalAlign',
          label: tr('Vertical alignment'),
          kind: 'choice',
          value: verticalAlign,
          choices: places,
        },
        { id: 'titlePage', label: tr('Different first page'), kind: 'switch', value: titlePage },
        extent,
      ] satisfies readonly FormField[],
    },
  ];
  // The extent is taken out before the check, so choosing only another extent changes nothing.
  // Left alone, it is missing from the answer and the value shown at first holds.
  openForm(view, tr('Page Setup'), groups, ({ extent: where = extent.value, ...changed }) => {
    if (Object.keys(changed).length > 0)
      view.stories.setUpPages(tr('Page Setup'), setupOf(section, changed), where as SetupExtent);
  });
}

function setupOf({ page }: WordSection, changed: FormValues): PageSetup {
  const { width, height, verticalAlign, titlePage } = changed;
  // The gutter is handed on among the margins, though its field isn't one of the sides.
  const names = [...sides.map(([side]) => side), ...distances.map(([side]) => side), 'gutter'];
  const margins = names.filter(name => name in changed).map(name => [name, changed[name] as number]);
  // A size needs both lengths, so the one that wasn't typed comes from the page. A new width of
  // 500 on paper of 612 by 792 gives 500 by 792.
  const size = {
    width: width === undefined ? page.width : (width as number),
    height: height === undefined ? page.height : (height as number),
  };
  const isPaper = width !== undefined || height !== undefined;
  // Who types other lengths says by them how the paper lies, unless the choice above does.
  const orientation = changed.orientation ?? (isPaper ? orientationOf(size) : undefined);
  // Only what was changed becomes a key, so applying one margin to the whole document doesn't
  // carry the other settings of this section along.
  return {
    ...(margins.length > 0 && { margins: Object.fromEntries(margins) }),
    ...(isPaper && { size }),
    ...(orientation !== undefined && { orientation: orientation as NonNullable<PageSetup['orientation']> }),
    ...(verticalAlign !== undefined && {
      verticalAlign: verticalAlign as NonNullable<PageSetup['verticalAlign']>,
    }),
    ...(titlePage !== undefined && { titlePage: titlePage === true }),
  };
}

/** Selected text is what columns are usually meant for. */
function extentOf(view: WordRooms): ReturnType<typeof extentField> {
  const field = extentField(view);
  // The choice is there only with text selected in the body; elsewhere the usual value of the
  // field stays.
  const isSelected = field.choices.some(({ value }) => value === 'selection');
  return isSelected ? { ...field, value: 'selection' } : field;
}

export function openColumnsDialog(view: WordRooms, { columns }: WordSection): void {
  // A section without columns of its own shows one column, a gap of 36 and no line.
  const { count = 1, gap = 36, separator = false } = columns ?? {};
  const extent = extentOf(view);
  const fields: readonly FormField[] = [
    { id: 'count', label: tr('Number of columns'), kind: 'number', value: count, least: 1, most: 12 },
    lengthField('gap', tr('Spacing'), gap),
    { id: 'separator', label: tr('Line between'), kind: 'switch', value: separator },
    extent,
  ];
  openForm(view, tr('Columns'), [{ fields }], changed => {
    // There is no check for changes here: confirming applies the columns as shown, so picking only
    // another extent carries them there. All three values are written together, each falling back
    // to what the dialog opened with.
    const columns = {
      count: Math.round(Number(changed.count ?? count)),
      gap: changed.gap === undefined ? gap : (changed.gap as number),
      separator: (changed.separator ?? separator) === true,
    };
    view.stories.setUpPages(tr('Columns'), { columns }, (changed.extent ?? extent.value) as SetupExtent);
  });
}

const lines = [
  { value: 'none', label: tr('None') },
  { value: 'single', label: tr('Single') },
  { value: 'double', label: tr('Double') },
  { value: 'dashed', label: tr('Dashed') },
  { value: 'dotted', label: tr('Dotted') },
  { value: 'thinThickSmallGap', label: tr('Thin and thick') },
];

export function openPageBorders(view: WordRooms, { pageBorders }: WordSection): void {
  // The top line stands for all sides in the dialog. Without one, the style shows none, and the
  // width and color are ready for when a style is chosen.
  const { style = 'none', width = 0.5, color = '#000000' } = pageBorders?.top ?? {};
  const theme = themeColors(view.session.document.model);
  const extent = extentField(view);
  // Borders are offered for whole sections or the document only, not for a selection or from the
  // caret on.
  const choices = extent.choices.filter(({ value }) => value === 'section' || value === 'document');
  const fields: readonly FormField[] = [
    { id: 'style', label: tr('Style ¦of a line'), kind: 'choice', value: style, choices: lines },
    { id: 'width', label: tr('Width'), kind: 'number', value: width, unit: 'pt', least: 0.25, most: 12 },
    { id: 'color', label: tr('Color'), kind: 'color', value: color, theme },
    { ...extent, value: 'document', choices },
  ];
  // A change of the extent alone is enough to go on, unlike in Page Setup; the line shown is then
  // applied there.
  openForm(view, tr('Page Borders'), [{ fields }], changed => {
    if (Object.keys(changed).length === 0) return;
    const line = {
      style: String(changed.style ?? style),
      width: Number(changed.width ?? width),
      color: String(changed.color ?? color),
    };
    // Must match the value set for the field above, because an untouched extent isn't among the
    // changes.
    const where = (changed.extent ?? 'document') as SetupExtent;
    // A style of none passes null rather than a line with that name.
    view.stories.setUpPages(tr('Page Borders'), { borders: line.style === 'none' ? null : line }, where);
  });
}
