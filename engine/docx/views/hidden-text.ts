// Hidden text and hidden ends of paragraphs: left out, shown with its mark, or printed like any other.
import { remembered } from '#core/lists/remembered.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { Font } from '#docx/model/font.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { mapStories, type StoryView } from './map-stories.ts';

const hasHiddenText = ({ runs }: WordParagraph): boolean => runs.some(run => run.hidden);

/** Keeps each paragraph's copy, so that the same one is given every time. */
function viewOf(change: (paragraph: WordParagraph) => WordParagraph): StoryView {
  const changed = remembered(change);
  const show = (paragraph: WordParagraph) => (hasHiddenText(paragraph) ? changed(paragraph) : paragraph);
  return { copies: new WeakMap(), paragraphs: paragraphs => paragraphs.map(show) };
}

/** Whether nothing of a paragraph shows where hidden text doesn't; the last one of a text stays all the same. */
export const isHiddenParagraph = ({ hiddenMark, runs, hasAnchoredDrawing }: WordParagraph): boolean =>
  Boolean(hiddenMark) && !hasAnchoredDrawing && runs.every(run => run.hidden || run.numberingMarker);

const without: StoryView = {
  ...viewOf(paragraph => ({ ...paragraph, runs: paragraph.runs.filter(run => !run.hidden) })),
  hidesParagraph: isHiddenParagraph,
};

/** The same record for the same font. */
const withDots = remembered(
  (font: Font): Font => (font.underline ? font : { ...font, underline: true, underlineStyle: 'dotted' }),
);

const marked = viewOf(paragraph => ({
  ...paragraph,
  runs: paragraph.runs.map(run => (run.hidden ? { ...run, font: withDots(run.font) } : run)),
}));

const printed = viewOf(paragraph => ({
  ...paragraph,
  runs: paragraph.runs.map(({ hidden: _, ...run }) => run),
}));

export const withoutHiddenText = (doc: WordDocumentModel): WordDocumentModel => mapStories(doc, without);

/** On a screen, dots below hidden text tell that others won't see it. */
export const withHiddenTextMarked = (doc: WordDocumentModel): WordDocumentModel => mapStories(doc, marked);

/** Hidden text as ordinary text, without the marks that show it on screen. */
export const withHiddenTextPrinted = (doc: WordDocumentModel): WordDocumentModel => mapStories(doc, printed);
