// Asks for a source to be cited: what is asked for depends on what it is.
import {
  type BibliographySource,
  emptySource,
  type SourceText,
} from '#docx/edit/references/citations/source.ts';
import { choicesOf, type FormField, type FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { type OpeningView, openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

const types: readonly (readonly [type: string, label: string])[] = [
  ['Book', tr('Book ¦to read')],
  ['BookSection', tr('Book Section')],
  ['JournalArticle', tr('Journal Article')],
  ['ArticleInAPeriodical', tr('Article in a Periodical')],
  ['ConferenceProceedings', tr('Conference Proceedings')],
  ['Report', tr('Report')],
  ['InternetSite', tr('Web site')],
  ['DocumentFromInternetSite', tr('Document From Web site')],
  ['ElectronicSource', tr('Electronic Source')],
  ['Art', tr('Art')],
  ['SoundRecording', tr('Sound Recording')],
  ['Performance', tr('Performance')],
  ['Film', tr('Film')],
  ['Interview', tr('Interview')],
  ['Patent', tr('Patent')],
  ['Case', tr('Case')],
  ['Misc', tr('Miscellaneous')],
];

const web = ['InternetSite', 'DocumentFromInternetSite', 'ElectronicSource'];
const printed = ['Book', 'BookSection', 'ConferenceProceedings', 'Report', 'Misc'];

/** Texts that only some kinds of sources have. */
const texts: readonly (readonly [name: SourceText, label: string, types?: readonly string[]])[] = [
  ['title', tr('Title')],
  ['bookTitle', tr('Book Title'), ['BookSection']],
  ['journal', tr('Journal Name'), ['JournalArticle']],
  ['periodicalTitle', tr('Periodical Title'), ['ArticleInAPeriodical']],
  ['conferenceName', tr('Conference Name'), ['ConferenceProceedings']],
  ['internetSiteTitle', tr('Name of Web site'), ['InternetSite', 'DocumentFromInternetSite']],
  ['year', tr('Year')],
  ['month', tr('Month'), [...web, 'ArticleInAPeriodical', 'JournalArticle', 'Interview']],
  ['day', tr('Day'), [...web, 'ArticleInAPeriodical', 'JournalArticle', 'Interview']],
  ['city', tr('City'), [...printed, 'Art', 'Performance']],
  ['publisher', tr('Publisher'), printed],
  ['edition', tr('Edition'), ['Book', 'BookSection']],
  ['volume', tr('Volume ¦of books'), ['Book', 'BookSection', 'JournalArticle']],
  ['issue', tr('Issue'), ['JournalArticle', 'ArticleInAPeriodical']],
  ['pages', tr('Pages'), ['BookSection', 'JournalArticle', 'ArticleInAPeriodical', 'ConferenceProceedings']],
  ['number', tr('Patent Number'), ['Patent']],
  ['country', tr('Country/Region'), ['Patent']],
  ['medium', tr('Medium ¦of a source'), ['SoundRecording', 'Film', 'Art']],
  ['url', tr('URL'), web],
  ['doi', tr('DOI'), ['JournalArticle', ...web]],
  ['isbn', tr('Standard Number'), ['Book', 'BookSection']],
];

const editors = ['Book', 'BookSection', 'ConferenceProceedings'];

/** One of them at least tells what a citation means. */
const namingTexts = [
  'author',
  'title',
  'bookTitle',
  'journal',
  'periodicalTitle',
  'conferenceName',
  'internetSiteTitle',
  'url',
] as const;

/** Of the last new source: those of a list are often of one kind. */
let lastType = emptySource.type;

/** `take` gets the whole source; without a name of its own, it has none yet. */
export function openSource(
  view: OpeningView,
  source: BibliographySource = { ...emptySource, type: lastType },
  take: (source: BibliographySource) => unknown,
): void {
  const typeIn = ({ type }: FormValues) => String(type);
  const text = (id: string, label: string, value: string, only?: readonly string[]): FormField => ({
    id,
    label,
    kind: 'text',
    value,
    optional: true,
    ...(only && { when: values => only.includes(typeIn(values)) }),
  });
  const fields: readonly FormField[] = [
    {
      id: 'type',
      label: tr('Type of Source'),
      kind: 'choice',
      value: source.type,
      choices: choicesOf(types),
    },
    text('author', tr('Author: Family, Given; …'), source.author),
    { id: 'corporate', label: tr('Corporate Author'), kind: 'switch', value: source.corporate },
    text('editor', tr('Editor: Family, Given; …'), source.editor, editors),
    ...texts.map(([name, label, only]) => text(name, label, source[name], only)),
    text('accessed', tr('Accessed, as 2026-12-31'), source.accessed, web),
    text('tag', tr('Tag name'), source.tag),
  ];
  const title = source.tag ? tr('Edit Source') : tr('Create Source');
  openForm(view, title, [{ fields }], changed => {
    const typed = { ...source, ...changed } as BibliographySource;
    if (!namingTexts.some(name => typed[name].trim()))
      throw new UserFacingError(tr('Type at least an author or a title.'));
    if (!source.tag) lastType = typed.type;
    return take(typed);
  });
}
