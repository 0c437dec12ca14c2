// The part of comments: a list of discussions for each slide. The slide names its list twice, by a link and in its own markup.
import { attribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, tagPrefix } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { commentsLink } from '#pptx/building/comment-authors.ts';
import { linksOf } from '#pptx/building/package-links.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { creationIdOf } from '#pptx/stored/copied-parts/slide-links.ts';

export const namespaces = {
  a: 'http://schemas.openxmlformats.org/drawingml/2006/main',
  r: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
  p188: 'http://schemas.microsoft.com/office/powerpoint/2018/8/main',
  pc: 'http://schemas.microsoft.com/office/powerpoint/2013/main/command',
  ac: 'http://schemas.microsoft.com/office/drawing/2013/main/command',
} as const;

const extension = '{6950BFC3-D8DA-4A85-94F7-54DA5524770B}';
const contentType = 'application/vnd.ms-powerpoint.comments+xml';

const declared = `xmlns:a="${namespaces.a}" xmlns:r="${namespaces.r}" xmlns:p188="${namespaces.p188}"`;

/** How comments know a slide. */
export interface SlideMarks {
  readonly sldId: string;
  readonly cId?: string;
}

export function slideMarks(scope: EditScope, slide: string): SlideMarks {
  const cId = creationIdOf(scope.text(slide));
  const { id } = scope.builder.getSlides().find(({ path }) => path === slide)!;
  return { sldId: String(id), ...(cId && { cId }) };
}

/** Slides of older programs have a list of another kind, which is only read. */
export function commentPartOf({ parts }: EditScope, slide: string): string | undefined {
  const link = linksOf(parts, slide).find(({ type, external }) => type === commentsLink && !external);
  return link && parts.has(link.target) ? link.target.slice(1) : undefined;
}

/** The list of a slide's discussions, to be written; a slide without any gets one. */
export function writeCommentList(scope: EditScope, staged: StagedParts, slide: string): LosslessNode {
  const known = commentPartOf(scope, slide);
  if (known) return opened(first(staged.write(known))!);
  const { sldId, cId = '0' } = slideMarks(scope, slide);
  const hex = (id: string) => Number(id).toString(16).toUpperCase();
  const name = `ppt/comments/modernComment_${hex(sldId)}_${hex(cId)}.xml`;
  const part = staged.add(name, `<p188:cmLst ${declared}></p188:cmLst>`, contentType);
  const id = staged.relate(slide.slice(1), commentsLink, part);
  nameList(first(staged.write(slide.slice(1)))!, id);
  return first(staged.write(part))!;
}

function nameList(slide: LosslessNode, id: string): void {
  const prefix = tagPrefix(slide);
  let list = first(slide, 'extLst');
  if (!list) {
    list = create(`${prefix}extLst`);
    insertInOrder(slide, list);
  }
  for (const old of elements(list)) if (attribute(old, 'uri') === extension) remove(list, old);
  const named = create('p188:commentRel', {
    'xmlns:p188': namespaces.p188,
    'xmlns:r': namespaces.r,
    'r:id': id,
  });
  opened(list).children.push(create(`${prefix}ext`, { uri: extension }, [named]));
}

/** Takes the list of a slide that has lost its last discussion away. */
export function dropCommentList(scope: EditScope, staged: StagedParts, slide: string): void {
  const part = commentPartOf(scope, slide);
  if (!part) return;
  staged.remove(part);
  const root = first(staged.write(slide.slice(1)))!;
  const list = first(root, 'extLst');
  if (!list) return;
  for (const each of elements(list)) if (attribute(each, 'uri') === extension) remove(list, each);
  if (elements(list).length === 0) remove(root, list);
}

/** The id that a shape got when it was made, and keeps in every copy of the file. */
export const shapeCreationId = (shape: LosslessNode): string =>
  attribute(walk(shape, 'creationId')[0], 'id') ?? '{00000000-0000-0000-0000-000000000000}';
