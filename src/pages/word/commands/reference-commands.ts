// Fields and links at the caret.

import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { ordered, type WordSelection } from '#docx/edit/document/positions.ts';
import { bookmarkNames } from '#docx/edit/references/bookmarks.ts';
import { insertContentsBlock } from '#docx/edit/references/contents/contents-block.ts';
import {
  dateLocale,
  fieldDatePicture,
  writtenDatePicture,
} from '#docx/edit/references/fields/date-language.ts';
import { formatDateTime } from '#docx/edit/references/fields/date-picture.ts';
import { adjacentField, fieldRanges } from '#docx/edit/references/fields/field-ranges.ts';
import { insertField } from '#docx/edit/references/fields/insert-field.ts';
import { linkAt, linkToHeading, setLink } from '#docx/edit/references/links/hyperlinks.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { replacePlace } from '#docx/edit/typing/replace-all.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { always, commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { languageChoices } from '#pages/shared/dialogs/language-choices.ts';
import { openLink } from '#pages/shared/dialogs/link-dialog.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { usualContents } from '#pages/word/dialogs/contents-dialog.ts';
import { followLink } from '#pages/word/typing/follow-link.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { apply, editable } from './command-list.ts';
import { addTable, updateTables } from './references/table-commands.ts';
import { updateSelected } from './references/update-selected.ts';

/** The forms that each language writes in its own way. */
const ownForms: Readonly<Record<string, (language: string) => string>> = {
  // `date` and `time` use the same pictures as the shortcut commands further down, `full` and
  // `long` the written-out ones.
  date: language => fieldDatePicture('date', language),
  full: language => writtenDatePicture(language, 'full'),
  long: language => writtenDatePicture(language, 'long'),
  time: language => fieldDatePicture('time', language),
};

/**
 * Holds names from `ownForms` next to plain pictures. The entries also end the command ids, and
 * the first is the form's default.
 */
const datePictures = ['date', 'full', 'long', 'MMMM yyyy', 'd.M.yyyy', 'yyyy-MM-dd', 'time', 'HH:mm:ss'];

export const dateMenu = [...datePictures.map(picture => `insert.date.${picture}`), 'insert.dateField'];

/**
 * A name is looked up for the language and anything else is taken as a picture itself: `date`
 * depends on the language, `yyyy-MM-dd` comes back unchanged.
 */
const pictureIn = (language: string, picture: string) => ownForms[picture]?.(language) ?? picture;

/**
 * Reads the clock on every call, so a label made earlier can differ from the text inserted later.
 */
const shownNow = (picture: string, language = region()) =>
  formatDateTime(new Date(), pictureIn(language, picture), language);

/** TIME and DATE fields alike show whatever their picture asks for. */
const dateCode = (picture: string) =>
  `${/h/i.test(picture.replace(/'[^']*'/g, '')) ? 'TIME' : 'DATE'} \\@ "${picture}"`;

/** A date in any language, as text or as a field that is always today's. */
function openDateForm(view: WordWriting): void {
  // The document's own language goes first, and the region's where it has none.
  const own = view.session.document.model.defaultLanguage ?? region();
  // Keeps the languages for which `dateLocale` gives back the very tag it was asked for.
  const offered = languageChoices(own, each => dateLocale(each) === each);
  const fields: readonly FormField[] = [
    {
      id: 'language',
      label: tr('Language'),
      kind: 'choice',
      value: offered[0]!.value,
      choices: offered,
    },
    // Each language shows its own forms.
    ...offered.map(
      ({ value: tag }): FormField => ({
        id: `picture ${tag}`,
        label: tr('Format'),
        kind: 'choice',
        value: datePictures[0]!,
        choices: datePictures.map(picture => ({ value: picture, label: shownNow(picture, tag) })),
        // There is one format field for each language, and just the one for the chosen language is
        // shown.
        when: ({ language }) => language === tag,
      }),
    ),
    { id: 'automatic', label: tr('Update automatically'), kind: 'switch', value: false },
  ];
  openForm(view, tr('Date & Time'), [{ fields }], values => {
    const { language = offered[0]!.value, automatic = false } = values;
    const tag = String(language);
    // The key must be spelled like the field ids above. Formats picked under other languages are
    // left aside.
    const picture = values[`picture ${tag}`] ?? datePictures[0]!;
    const shown = shownNow(String(picture), tag);
    // The field gets the picture worked out for the language, not a name like `date`. `dateCode`
    // then makes `HH:mm:ss` a TIME field and `yyyy-MM-dd` a DATE field; quoted words are taken out
    // first, so an h in them doesn't count. `shown` serves as the field's first result or as the
    // plain text.
    view.edit(
      tr('Date & Time'),
      automatic
        ? insertField(dateCode(pictureIn(tag, String(picture))), shown, view.format.changes, tag)
        : replaceSelection(shown),
    );
  });
}

/** Headings and bookmarks of the text, as a link may lead to them. */
function linkPlaces({ session: { document }, stories }: WordWriting) {
  const headings = document.paragraphs.flatMap(({ text }, index) => {
    const level = paragraphModel(document, index)?.style.outlineLevel;
    // Headings are offered from the body alone, and empty ones are left out; bookmarks are listed
    // in any story.
    if (level === undefined || text.trim() === '' || !stories.isBody) return [];
    // The value is the paragraph's index in digits, which the link form reads back as a heading.
    // The label is indented by two spaces a level and cut at 60 characters.
    return [{ value: String(index), label: `${'  '.repeat(level)}${text.slice(0, 60)}` }];
  });
  // The `#` keeps a bookmark apart from a heading: one named `12` has the value `#12`, which is
  // not digits alone.
  const bookmarks = bookmarkNames(document).map(name => ({ value: `#${name}`, label: `# ${name}` }));
  return [...headings, ...bookmarks];
}

/**
 * Counts up so that every rewrite gets a `joins` key of its own and two of them don't run
 * together.
 */
let rewrites = 0;

/** Other text that leads somewhere: one step, in the look of the old text. */
function rewriteLink(view: WordWriting, old: WordSelection, text: string, lead: WordCommand): void {
  const { start, end } = ordered(old);
  const step = { joins: `link ${++rewrites}` };
  // If the text could not be replaced, no link is laid, as it would land on the wrong words.
  if (!view.editOnce(tr('Link'), replacePlace({ start, end }, text), step)) return;
  // Tracked, the old text still stands before it.
  const { focus } = view.selection;
  // Counted back from the caret: with `here` written and the caret at 12, the link covers 8 to 12.
  const anchor = { ...focus, offset: focus.offset - text.length };
  // The same `joins` key ties the link to the replacement before it.
  view.editOnce(tr('Link'), lead, { ...step, on: { anchor, focus } });
}

function openLinkForm(view: WordWriting): void {
  const { document } = view.session;
  const link = linkAt(document, view.selection);
  // Inside a link its whole text counts, whatever part of it is selected.
  const selected = link?.text ?? view.typing.selectedText();
  const place = link?.address.startsWith('#') ? link.address : '';
  const known = linkPlaces(view);
  // A target that is no longer among the known places is put in front of them, so the form can
  // still show it.
  const isListed = place === '' || known.some(({ value }) => value === place);
  // A picture, or text over several paragraphs, is changed where it stands.
  const written = link && !/[\n\uFFFC]/.test(link.text) ? link.text : undefined;
  // Three cases: with nothing selected the form asks for text and starts empty; in a link of plain
  // text it starts with that text; otherwise it gets no `text`, and the selection stays as it is.
  const asked = selected === '' ? '' : written;
  openLink(
    view,
    {
      isNew: link === undefined,
      address: place ? '' : (link?.address ?? ''),
      place,
      places: isListed ? known : [{ value: place, label: place }, ...known],
      ...(asked !== undefined && { text: asked }),
      tip: link?.tip ?? '',
    },
    ({ to, text, tip }) => {
      const address = 'place' in to ? to.place : to.address;
      // Digits alone are the index of a heading, as `linkPlaces` writes it.
      const heading = /^\d+$/.test(address) ? Number(address) : undefined;
      // Stands in when no text is given: the heading's text, or the address without its leading
      // `#` or `mailto:`.
      const own =
        heading === undefined ? address.replace(/^#|^mailto:/, '') : document.paragraph(heading)!.text;
      const shown = text || own;
      const lead = heading === undefined ? setLink(address, shown, tip) : linkToHeading(heading, shown, tip);
      // The text is replaced only in an existing link, and only when it was offered and really
      // changed; otherwise setting the link is enough.
      if (link && written !== undefined && text !== '' && text !== written)
        rewriteLink(view, link.selection, text, lead);
      else view.edit(tr('Link'), lead);
      // What is typed next goes on behind it.
      const { end } = ordered(view.selection);
      // Left out while an object is selected, which would lose its selection to the caret.
      if (!view.objects.shown) view.select({ anchor: end, focus: end });
    },
    () => view.apply({ op: 'remove_link' }),
  );
}

/** A field with today's date or the time, as the region writes it. */
const now = (kind: 'date' | 'time', label: string, shortcut: string) => ({
  id: `insert.${kind}`,
  label,
  shortcut,
  run({ view }: { readonly view: WordWriting }) {
    // Goes by the region, not the document's language, and hands no language on to the field.
    const picture = fieldDatePicture(kind, region());
    view.edit(label, insertField(dateCode(picture), shownNow(picture), view.format.changes));
  },
});

function goToField(view: WordWriting, by: 1 | -1): void {
  const { paragraphs } = view.session.document;
  // Starts from the selection, and the field found is selected whole, so a repeated call goes on
  // from there. With no field in that direction nothing happens.
  const field = adjacentField(fieldRanges(paragraphs.map(({ node }) => node)), view.selection, by);
  if (field) view.select({ anchor: field.start, focus: field.end });
}

export const dateCommands = commandTable(editable, [
  ...datePictures.map(picture => ({
    id: `insert.date.${picture}`,
    label: shownNow(picture),
    // The label is made anew here, because the date and time in it grow old.
    now: () => ({ label: shownNow(picture) }),
    run: ({ view }: { readonly view: WordWriting }) =>
      view.edit(tr('Date & Time'), replaceSelection(shownNow(picture))),
  })),
  { id: 'insert.dateField', label: tr('Date & Time…'), run: ({ view }) => openDateForm(view) },
  now('date', tr('Date'), 'Alt+Shift+D'),
  now('time', tr('Time'), 'Alt+Shift+T'),
]);

const hasLink = ({ session, selection }: WordWriting) => linkAt(session.document, selection) !== undefined;

export const linkCommands = commandTable(editable, [
  {
    id: 'insert.link',
    label: tr('Link…'),
    icon: 'Link',
    shortcut: 'Mod+K',
    // An empty object leaves the label Link… as it is.
    now: ({ view }) => (hasLink(view) ? { label: tr('Edit Link…') } : {}),
    run: ({ view }) => openLinkForm(view),
  },
]);

/**
 * Without a link at the selection there are no facts for these rows. Opening is on in any
 * document, while removing goes by `editable`.
 */
export const openedLinkCommands = commandTable(
  (view: WordWriting) => (hasLink(view) ? editable(view) : undefined),
  [
    {
      id: 'link.open',
      label: tr('Open Link'),
      icon: 'Open',
      now: always,
      run: ({ view }) => void followLink(view, view.selection),
    },
    { id: 'link.remove', label: tr('Remove Link'), icon: 'LinkDismiss', run: apply({ op: 'remove_link' }) },
  ],
);

export const referenceCommands = commandTable(editable, [
  {
    id: 'field.update',
    label: tr('Update Field'),
    icon: 'ArrowSync',
    shortcut: 'F9',
    run: ({ view }) => updateSelected(view),
  },
  {
    id: 'contents.insert',
    label: tr('Table of Contents'),
    icon: 'TextBulletListTree',
    // The same `usualContents` goes to `addTable` and into the block, so both work from one set of
    // options.
    run: ({ view }) =>
      addTable(view, tr('Table of Contents'), [usualContents], insertContentsBlock(usualContents)),
  },
  {
    id: 'contents.update',
    label: tr('Update Table'),
    icon: 'ArrowSync',
    run: ({ view }) => updateTables(view, tr('Update Table')),
  },
  {
    id: 'field.next',
    label: tr('Next Field'),
    shortcut: 'F11',
    now: always,
    // Moving changes nothing in the text, so this isn't tied to the right to edit.
    run: ({ view }) => goToField(view, 1),
  },
  {
    id: 'field.previous',
    label: tr('Previous Field'),
    shortcut: 'Shift+F11',
    now: always,
    run: ({ view }) => goToField(view, -1),
  },
]);
