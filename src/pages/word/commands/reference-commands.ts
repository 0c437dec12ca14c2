// Fields and links at the caret.
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { bookmarkNames } from '#docx/edit/references/bookmarks.ts';
import { updateCitations } from '#docx/edit/references/citations/citations.ts';
import { contentsIn } from '#docx/edit/references/contents/find-contents.ts';
import { dateLocale, fieldDatePicture } from '#docx/edit/references/fields/date-language.ts';
import { formatDateTime } from '#docx/edit/references/fields/date-picture.ts';
import { adjacentField, fieldRanges } from '#docx/edit/references/fields/field-ranges.ts';
import { insertField } from '#docx/edit/references/fields/insert-field.ts';
import { updateFields } from '#docx/edit/references/fields/update-fields.ts';
import { linkAt, linkToHeading, setLink } from '#docx/edit/references/links/hyperlinks.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { openLink } from '#pages/shared/dialogs/link-dialog.ts';
import { followLink } from '#pages/word/typing/follow-link.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';
import { fieldValues } from './references/field-values.ts';
import { addTable, updateTables } from './references/table-commands.ts';

const datePictures = [
  'M/d/yyyy',
  'd.M.yyyy',
  'yyyy-MM-dd',
  'MMMM d, yyyy',
  'd MMMM yyyy',
  'dddd, MMMM d, yyyy',
  'h:mm am/pm',
  'HH:mm',
];

export const dateCommands = [...datePictures.map(picture => `insert.date.${picture}`), 'insert.dateField'];

const shownNow = (picture: string) => formatDateTime(new Date(), picture, navigator.language);

/** TIME and DATE fields alike show whatever their picture asks for. */
const dateCode = (picture: string) => `${/[hH]/.test(picture) ? 'TIME' : 'DATE'} \\@ "${picture}"`;

const languages = [
  'en-US',
  'en-GB',
  'de-DE',
  'fr-FR',
  'es-ES',
  'it-IT',
  'nl-NL',
  'pl-PL',
  'pt-BR',
  'sv-SE',
  'ja-JP',
  'zh-CN',
];

/** A date in any language, as text or as a field that is always today's. */
function openDateForm(view: WordView): void {
  const own = view.session.document.model.defaultLanguage ?? navigator.language;
  const names = new Intl.DisplayNames(undefined, { type: 'language' });
  const offered = [...new Set([own, navigator.language, ...languages])].filter(
    each => dateLocale(each) === each,
  );
  const fields: readonly FormField[] = [
    {
      id: 'language',
      label: tr('Language'),
      kind: 'choice',
      value: offered[0]!,
      choices: offered.map(value => ({ value, label: names.of(value) ?? value })),
    },
    {
      id: 'picture',
      label: tr('Format'),
      kind: 'choice',
      value: datePictures[0]!,
      choices: datePictures.map(picture => ({ value: picture, label: shownNow(picture) })),
    },
    { id: 'automatic', label: tr('Update automatically'), kind: 'switch', value: false },
  ];
  openForm(view, tr('Date & Time'), [{ fields }], values => {
    const { language = offered[0]!, picture = datePictures[0]!, automatic = false } = values;
    const [format, tag] = [String(picture), String(language)];
    const shown = formatDateTime(new Date(), format, tag);
    view.edit(
      tr('Date & Time'),
      automatic ? insertField(dateCode(format), shown, tag) : replaceSelection(shown),
    );
  });
}

/** Headings and bookmarks of the text, as a link may lead to them. */
function linkPlaces({ session: { document }, stories }: WordView) {
  const headings = document.paragraphs.flatMap(({ text }, index) => {
    const level = paragraphModel(document, index)?.style.outlineLevel;
    if (level === undefined || text.trim() === '' || !stories.isBody) return [];
    return [{ value: String(index), label: `${'  '.repeat(level)}${text.slice(0, 60)}` }];
  });
  const bookmarks = bookmarkNames(document).map(name => ({ value: `#${name}`, label: `# ${name}` }));
  return [...headings, ...bookmarks];
}

function openLinkForm(view: WordView): void {
  const { document } = view.session;
  const link = linkAt(document, view.selection);
  const selected = link?.text ?? view.typing.selectedText();
  const place = link?.address.startsWith('#') ? link.address : '';
  const known = linkPlaces(view);
  const isListed = place === '' || known.some(({ value }) => value === place);
  openLink(
    view,
    {
      isNew: link === undefined,
      address: place ? '' : (link?.address ?? ''),
      place,
      places: isListed ? known : [{ value: place, label: place }, ...known],
      ...(selected === '' && { text: '' }),
      tip: link?.tip ?? '',
    },
    ({ to, text, tip }) => {
      const address = 'place' in to ? to.place : to.address;
      const heading = /^\d+$/.test(address) ? Number(address) : undefined;
      const own =
        heading === undefined ? address.replace(/^#|^mailto:/, '') : document.paragraphs[heading]!.text;
      const shown = text || own;
      view.edit(
        tr('Link'),
        heading === undefined ? setLink(address, shown, tip) : linkToHeading(heading, shown, tip),
      );
    },
    () => view.apply({ op: 'remove_link' }),
  );
}

/** Tables of contents get their entries anew, other fields their results; all is one step. */
function updateSelected(view: WordView): void {
  const name = tr('Update Field');
  const step = { joins: 'contents' };
  const hasTables = contentsIn(view.session.document, view.selection).length > 0;
  if (!hasTables || !isCaret(view.selection)) view.editOnce(name, updateFields(fieldValues(view)), step);
  view.editOnce(name, updateCitations, step);
  if (hasTables) updateTables(view, name);
}

const contentsCode = 'TOC \\o "1-3" \\h \\z \\u';

export const referenceCommands: CommandArea = view => {
  const { document } = view.session;
  const enabled = !view.readOnly;
  const isLinked = linkAt(document, view.selection) !== undefined;
  /** A field, as the region writes it. */
  const now = (id: string, label: string, kind: 'date' | 'time', shortcut: string) =>
    command(
      `insert.${id}`,
      label,
      () => {
        const picture = fieldDatePicture(kind, navigator.language);
        view.edit(label, insertField(dateCode(picture), shownNow(picture)));
      },
      { enabled, shortcut },
    );
  const goTo = (by: 1 | -1) => () => {
    const ranges = fieldRanges(document.paragraphs.map(({ node }) => node));
    const field = adjacentField(ranges, view.selection, by);
    if (field) view.select({ anchor: field.start, focus: field.end });
  };
  return [
    command('insert.link', isLinked ? tr('Edit Link…') : tr('Link…'), () => openLinkForm(view), {
      icon: 'LinkAdd',
      shortcut: 'Mod+K',
      enabled,
    }),
    ...(isLinked
      ? [
          command('link.open', tr('Open Link'), () => void followLink(view, view.selection), {
            icon: 'Open',
          }),
          command('link.edit', tr('Edit Link…'), () => openLinkForm(view), { icon: 'Link', enabled }),
          command('link.remove', tr('Remove Link'), () => view.apply({ op: 'remove_link' }), {
            icon: 'LinkDismiss',
            enabled,
          }),
        ]
      : []),
    ...datePictures.map(picture => {
      const shown = shownNow(picture);
      return command(
        `insert.date.${picture}`,
        shown,
        () => view.edit(tr('Date & Time'), replaceSelection(shown)),
        { enabled },
      );
    }),
    command('insert.dateField', tr('Date & Time…'), () => openDateForm(view), { enabled }),
    now('date', tr('Date'), 'date', 'Alt+Shift+D'),
    now('time', tr('Time'), 'time', 'Alt+Shift+T'),
    command('field.update', tr('Update Field'), () => updateSelected(view), {
      icon: 'ArrowSync',
      shortcut: 'F9',
      enabled,
    }),
    command(
      'contents.insert',
      tr('Table of Contents'),
      () => addTable(view, tr('Table of Contents'), [contentsCode]),
      {
        icon: 'TextBulletListTree',
        enabled,
      },
    ),
    command('contents.update', tr('Update Table'), () => updateTables(view, tr('Update Table')), {
      icon: 'ArrowSync',
      enabled,
    }),
    command('field.next', tr('Next Field'), goTo(1), { shortcut: 'F11' }),
    command('field.previous', tr('Previous Field'), goTo(-1), { shortcut: 'Shift+F11' }),
  ];
};
