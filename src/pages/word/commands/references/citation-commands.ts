// Citations, the sources behind them, and the bibliography.
import { createElement } from 'react';
import { type CitationStyleName, citationStyles } from '#docx/edit/references/citations/citation-styles.ts';
import { citationAt, insertCitation, setCitation } from '#docx/edit/references/citations/citations.ts';
import type { BibliographySource } from '#docx/edit/references/citations/source.ts';
import {
  documentSources,
  freeTag,
  putSource,
  setCitationStyle,
} from '#docx/edit/references/citations/source-list.ts';
import { insertBibliography } from '#docx/edit/references/contents/contents-block.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { editable } from '#pages/word/commands/command-list.ts';
import { keepSource } from '#pages/word/dialogs/master-list.ts';
import { openSource } from '#pages/word/dialogs/source-form.ts';
import { byAuthor, sourceLine } from '#pages/word/dialogs/source-lines.ts';
import { SourceManager } from '#pages/word/dialogs/source-manager.tsx';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { renewBibliographies, withBibliographies } from './renew-bibliographies.ts';
import { renewCitations } from './renew-citations.ts';
import { addTable } from './table-commands.ts';

/**
 * Builds the commands for citations, their sources, the citation style and the bibliography. The
 * forms only gather values; cite then runs the edits, renews the citations and lets the
 * bibliographies follow, all between two calls of closeStep so that they form one step. A change
 * of style goes through chooseStyle instead, which renews the bibliographies in any case. Sources
 * are read from the package of the current document whenever they are needed, so no list is held
 * here that could grow stale.
 */
const styles = Object.entries(citationStyles);
export const citationStyleChoices = styles.map(([value, { label }]) => ({ value, label }));

const sourcesOf = (view: WordWriting) => documentSources(view.session.document.package).sources;

/** A new source gets a name by which citations find it. */
const withTag = (source: BibliographySource, known: readonly BibliographySource[]): BibliographySource =>
  source.tag
    ? source
    : {
        ...source,
        tag: freeTag(
          source,
          known.map(({ tag }) => tag),
        ),
      };

/**
 * The edits of one change share this name and so join into one step. Two changes in a row carry
 * the same name, and only the calls of closeStep keep them apart.
 */
const step = { joins: 'citation' };

/** Does something with citations and brings all of them up to date, as one step. */
function cite(
  view: WordWriting,
  name: string,
  ...commands: readonly Parameters<WordWriting['edit']>[1][]
): void {
  // Ends whatever step is open, or this citation would join the one made just before it.
  view.session.closeStep();
  // The edits have to run inside the callback: whether somebody wrote in the bibliographies is
  // asked before it, and whether the document has changed is asked after it.
  withBibliographies(view, name, step.joins, () => {
    // Stops at the first command that editOnce does not report as done. A citation is thus not
    // inserted when its source could not be put into the document, and the citations are not
    // renewed either.
    if (commands.every(each => view.editOnce(name, each, step))) renewCitations(view, name, step.joins);
  });
  view.session.closeStep();
}

function addCitation(view: WordWriting, tag: string, pages = '', source?: BibliographySource): void {
  const input = {
    tags: [tag],
    pages,
    prefix: '',
    suffix: '',
    omitAuthor: false,
    omitYear: false,
    omitTitle: false,
  };
  // The source goes first, so that the document knows the tag by the time the citation names it.
  // For a source that is listed already there is nothing to put.
  cite(view, tr('Citation'), ...(source ? [putSource(source)] : []), insertCitation(input));
}

function citeNew(view: WordWriting): void {
  openSource(view, undefined, typed => {
    // The tag is settled here, against the sources known when the form is accepted, because the
    // citation, the document and the kept list must all get the same one.
    const source = withTag(typed, sourcesOf(view));
    addCitation(view, source.tag, '', source);
    // The citation stands, whatever becomes of the list.
    void keepSource(source).catch(error => view.host.showError(error));
  });
}

function openCitation(view: WordWriting): void {
  const sources = byAuthor(sourcesOf(view));
  // With nothing to choose from, the form for a new source opens at once. The field below relies
  // on this return, as it reads the first source without a check.
  if (sources.length === 0) {
    citeNew(view);
    return;
  }
  const fields: readonly FormField[] = [
    {
      id: 'tag',
      label: tr('Source'),
      kind: 'choice',
      value: sources[0]!.tag,
      choices: sources.map(source => ({ value: source.tag, label: sourceLine(source) })),
    },
    { id: 'pages', label: tr('Pages'), kind: 'text', value: '', optional: true },
  ];
  openForm(
    view,
    tr('Insert Citation'),
    [{ fields }],
    ({ tag = sources[0]!.tag, pages = '' }) => addCitation(view, String(tag), String(pages)),
    { label: tr('New Source…'), run: () => citeNew(view) },
  );
}

/** What the citation at the caret says, beside its source. */
function openCitationOptions(view: WordWriting): void {
  const { paragraph, offset } = view.selection.focus;
  const input = citationAt(view.session.document, { paragraph, offset });
  if (!input) return;
  const text = (id: 'pages' | 'prefix' | 'suffix', label: string): FormField => ({
    id,
    label,
    kind: 'text',
    value: input[id],
    optional: true,
  });
  const omits = (id: 'omitAuthor' | 'omitYear' | 'omitTitle', label: string): FormField => ({
    id,
    label,
    kind: 'switch',
    value: input[id],
  });
  const fields: readonly FormField[] = [
    text('pages', tr('Pages')),
    text('prefix', tr('Text before')),
    text('suffix', tr('Text behind')),
    omits('omitAuthor', tr('Suppress author')),
    omits('omitYear', tr('Suppress year')),
    omits('omitTitle', tr('Suppress title')),
  ];
  // The changed values lie over those read when the form opened, so what has no field here, such
  // as the tags, stays as it was.
  openForm(view, tr('Edit Citation'), [{ fields }], changed =>
    cite(view, tr('Edit Citation'), setCitation({ ...input, ...changed })),
  );
}

/**
 * Sets the style first, as citations and bibliographies are both written by it. Unlike cite, it
 * renews bibliographies without asking whether somebody wrote in them.
 */
function chooseStyle(view: WordWriting, style: CitationStyleName): void {
  const name = tr('Citation Style');
  view.session.closeStep();
  if (view.editOnce(name, setCitationStyle(style), step)) {
    renewCitations(view, name, step.joins);
    renewBibliographies(view, name, step.joins);
  }
  view.session.closeStep();
}

export const citationCommands = commandTable(editable, [
  {
    id: 'citation.insert',
    label: tr('Insert Citation…'),
    icon: 'TextQuote',
    run: ({ view }) => openCitation(view),
  },
  {
    id: 'citation.edit',
    label: tr('Edit Citation…'),
    now: ({ enabled, view: { session, selection } }) => ({
      enabled: enabled && citationAt(session.document, selection.focus) !== undefined,
    }),
    run: ({ view }) => openCitationOptions(view),
  },
  {
    id: 'citation.sources',
    label: tr('Manage Sources…'),
    icon: 'Library',
    run: ({ view }) => view.openDialog(() => createElement(SourceManager, { view })),
  },
  {
    id: 'citation.style',
    label: tr('Citation Style'),
    now: ({ view }) => ({ value: documentSources(view.session.document.package).style }),
    // Only a key of citationStyles gets through, which is what makes the cast hold; another value,
    // or none, changes nothing.
    run: ({ view }, style = '') =>
      style in citationStyles ? chooseStyle(view, style as CitationStyleName) : undefined,
  },
  {
    id: 'citation.bibliography',
    label: tr('Bibliography'),
    icon: 'BookOpen',
    // The code is passed beside the command so that addTable can look for a bibliography at the
    // caret and set its code, rather than insert a second one.
    run: ({ view }) =>
      addTable(view, tr('Bibliography'), ['BIBLIOGRAPHY'], insertBibliography('BIBLIOGRAPHY')),
  },
]);
