// A chart that several drawings show: a change of one of them is meant for that one alone.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { walk, walkShared } from '#core/lossless/find.ts';
import { copyPart } from '#core/package/copy-part.ts';
import { type DrawingPlace, findDrawing } from '#docx/edit/objects/find-drawing.ts';
import { storyParts } from '#docx/edit/save/edited-parts.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/** The chart's part for the drawing at this place alone; copies of a drawing begin with the same part. */
export function ownChartPart(edit: WordEdit, place: DrawingPlace, part: string): string {
  if (!isShared(edit, part)) return part;
  const { parts, document } = edit;
  const copy = copyPart(parts, parts, part, {
    standIn: ({ type, target }) => (type.endsWith('/image') || !parts.has(target) ? target : undefined),
  });
  const owner = document.story.part;
  const drawing = findDrawing(edit.paragraph(place.paragraph), place)!;
  const chart = walk(drawing.drawing, 'chart')[0]!;
  const link = parts.relationships(owner).find(({ id }) => id === attribute(chart, 'id'))!;
  setAttribute(chart, attributeName(chart, 'id')!, parts.relate(owner, link.type, copy));
  return copy;
}

function isShared({ parts, document }: WordEdit, part: string): boolean {
  const { model, story, tree } = document;
  const linksIn = (owner: string) =>
    parts.relationships(owner).filter(link => !link.external && parts.partName(link.target) === part);
  const ids = new Set(linksIn(story.part).map(({ id }) => id));
  if (walkShared(tree, 'chart').filter(each => ids.has(attribute(each, 'id') ?? '')).length > 1) return true;
  const others = storyParts(document.package, model.part).filter(each => each !== story.part);
  return others.some(owner => linksIn(owner).length > 0);
}
