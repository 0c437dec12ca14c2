// Which sources a document cites, and where: numbers count them over the whole text, with its notes.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import type { StoryName } from '#docx/edit/document/story-name.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { mayHoldField, storiesWithField } from '#docx/edit/references/fields/stories-with-field.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { fieldParts, hasSwitch, switchArgument } from '#docx/read/fields/field-code.ts';
import { flatCode } from '#docx/read/fields/values/flat-code.ts';
import type { CitationInput } from './format-source.ts';

/** Nothing for the code of another field. */
function citationInput(code: string): CitationInput | undefined {
  const { name, args } = fieldParts(code);
  if (name !== 'CITATION') return undefined;
  // Each further source has pages of its own.
  const [own = [], ...others] = bySource(args);
  const [language, volume] = [switchArgument(args, 'l'), switchArgument(own, 'v')];
  return {
    tags: [own[0] ?? '', ...others.map(([tag = '']) => tag)],
    pages: switchArgument(own, 'p') ?? '',
    ...(others.length > 0 && { morePages: others.map(each => switchArgument(each, 'p') ?? '') }),
    ...(language && { language }),
    ...(volume && { volume }),
    prefix: switchArgument(args, 'f') ?? '',
    suffix: switchArgument(args, 's') ?? '',
    omitAuthor: hasSwitch(args, 'n'),
    omitYear: hasSwitch(args, 'y'),
    omitTitle: hasSwitch(args, 't'),
  };
}

/** The items of an element that cite something, by their number. */
export function citingItems(holder: LosslessNode) {
  return flattenInline(holder).flatMap((item, at) => {
    const pieces = codePieces(item);
    const input = pieces && citationInput(flatCode(pieces, ({ result }) => result));
    return input ? [{ at, item, input }] : [];
  });
}

export const isCitation = (control: LosslessNode): boolean =>
  first(first(control, 'sdtPr'), 'citation') !== undefined;

/** Whatever may hold citations in a paragraph: the paragraph itself, and the contents of its citation controls. */
export const holdersIn = (paragraph: LosslessNode): readonly LosslessNode[] => [
  paragraph,
  ...walkShared(paragraph, 'sdt').flatMap(control =>
    isCitation(control) ? elements(control, 'sdtContent') : [],
  ),
];

const citation = /CITATION/i;
const mayCite = (element: LosslessNode): boolean => mayHoldField(element, citation);

export const inputsIn = (paragraph: LosslessNode): readonly CitationInput[] =>
  mayCite(paragraph)
    ? holdersIn(paragraph)
        .flatMap(citingItems)
        .map(({ input }) => input)
    : [];

/** What is said of each source, with its tag in front. */
function bySource(args: readonly string[]): readonly (readonly string[])[] {
  const starts = args.flatMap((each, at) => (each.toLowerCase() === '\\m' && args[at + 1] ? [at] : []));
  return [-1, ...starts].map((start, at) => args.slice(start + 1, starts[at]));
}

const tagsIn = remembered((model: WordDocumentModel): readonly string[] => {
  const cited = paragraphsInOrder(model).flatMap(inputsIn);
  return [...new Set(cited.flatMap(input => input.tags))];
});

/** The tags that are cited, as they come; those of a note behind the paragraph with its mark. */
export function citedTags({ model }: { readonly model: WordDocumentModel }): readonly string[] {
  return tagsIn(model);
}

function paragraphsInOrder(model: WordDocumentModel): readonly LosslessNode[] {
  const { package: pkg, part } = model;
  const treeOf = (name: string | undefined) =>
    name !== undefined && pkg.has(name) && mayCite(storedTree(pkg, name)) ? storedTree(pkg, name) : undefined;
  const beside = (['footnote', 'endnote'] as const).map(kind => {
    const tree = treeOf(pkg.related(part, `${kind}s`));
    const notes = tree ? elements(first(tree)!, kind) : [];
    return { kind, notes: new Map(notes.map(note => [attribute(note, 'id'), note])) };
  });
  const notesOf = (paragraph: LosslessNode) =>
    beside.flatMap(({ kind, notes }) =>
      notes.size === 0
        ? []
        : walkShared(paragraph, `${kind}Reference`).flatMap(mark => notes.get(attribute(mark, 'id')) ?? []),
    );
  const text = walkShared(storedTree(pkg, part), 'p').flatMap(paragraph => [
    paragraph,
    ...notesOf(paragraph).flatMap(note => walkShared(note, 'p')),
  ]);
  const margins = new Set(
    storiesOf(model).flatMap(story => (/^(?:hdr|ftr)$/.test(story.address) ? story.part : [])),
  );
  return [...text, ...[...margins].flatMap(name => walkShared(treeOf(name) ?? nothing, 'p'))];
}

const nothing: LosslessNode = { name: '', open: '', close: '', children: [] };

/** The stories that cite something, in the order of `storiesOf`. */
export const citingStories = (model: WordDocumentModel): readonly StoryName[] =>
  storiesWithField(model, citation);
