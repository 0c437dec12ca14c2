// Equations that say nothing of it stand where the document's options for equations have them.
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { EquationOptions } from '#docx/model/run.ts';
import { mapStories, type StoryView } from './map-stories.ts';

/** Views of equal options are one view, so that the copies that it made are found again. */
const views = new Map<string, StoryView>();

export function withUsualEquations(doc: WordDocumentModel): WordDocumentModel {
  const { equations } = doc;
  if (!equations) return doc;
  const key = JSON.stringify(equations);
  let view = views.get(key);
  if (!view) views.set(key, (view = viewOf(equations)));
  return mapStories(doc, view);
}

function viewOf({
  align,
  integrals = 'beside',
  sums = 'around',
  smallFractions,
}: EquationOptions): StoryView {
  const shown = new WeakMap<WordParagraph, WordParagraph>();
  const usual = { integrals, sums, ...(smallFractions && { smallFractions }) };
  const show = (paragraph: WordParagraph): WordParagraph => {
    if (!paragraph.runs.some(run => run.math)) return paragraph;
    let found = shown.get(paragraph);
    if (!found) {
      const runs = paragraph.runs.map(run =>
        run.math ? { ...run, math: { ...(align && { align }), ...run.math, usual } } : run,
      );
      shown.set(paragraph, (found = { ...paragraph, runs }));
    }
    return found;
  };
  return { copies: new WeakMap(), paragraphs: paragraphs => paragraphs.map(show) };
}
