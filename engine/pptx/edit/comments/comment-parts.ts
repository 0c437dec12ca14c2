// The parts of comments: a list of discussions for each slide, and the authors of all. The slide names its list twice, by a
// link and in its own markup.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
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

const relationships = 'http://schemas.microsoft.com/office/2018/10/relationships';
const extension = '{6950BFC3-D8DA-4A85-94F7-54DA5524770B}';
const typeOf = (kind: string) => `application/vnd.ms-powerpoint.${kind}+xml`;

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
  const link = linksOf(parts, slide).find(
    ({ type, external }) => type === `${relationships}/comments` && !external,
  );
  return link && parts.has(link.target) ? link.target.slice(1) : undefined;
}

/** The list of a slide's discussions, to be written; a slide without any gets one. */
export function writeCommentList(scope: EditScope, staged: StagedParts, slide: string): LosslessNode {
  const known = commentPartOf(scope, slide);
  if (known) return opened(first(staged.write(known))!);
  const { sldId, cId = '0' } = slideMarks(scope, slide);
  const hex = (id: string) => Number(id).toString(16).toUpperCase();
  const name = `ppt/comments/modernComment_${hex(sldId)}_${hex(cId)}.xml`;
  const part = staged.add(name, `<p188:cmLst ${declared}></p188:cmLst>`, typeOf('comments'));
  const id = staged.relate(slide.slice(1), `${relationships}/comments`, part);
  nameList(first(staged.write(slide.slice(1)))!, id);
  return first(staged.write(part))!;
}

function nameList(slide: LosslessNode, id: string): void {
  const prefix = slide.name.slice(0, slide.name.indexOf(':') + 1);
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

export interface CommentAuthor {
  readonly name: string;
  readonly initials?: string;
  readonly userId?: string;
  readonly providerId?: string;
}

/** The id under which the deck knows somebody, who is added where it doesn't. */
export function authorId(
  { builder }: EditScope,
  staged: StagedParts,
  { name, initials = initialsOf(name), userId = name, providerId = 'None' }: CommentAuthor,
): string {
  const presentation = builder.presentationPartPath.slice(1);
  let part = staged.related(presentation, 'authors');
  if (!part) {
    part = staged.add('ppt/authors.xml', `<p188:authorLst ${declared}></p188:authorLst>`, typeOf('authors'));
    staged.relate(presentation, `${relationships}/authors`, part);
  }
  const isThem = (each: LosslessNode) =>
    attribute(each, 'name') === name && (attribute(each, 'userId') ?? name) === userId;
  const known = elements(first(staged.read(part))!, 'author').find(isThem);
  if (known) return attribute(known, 'id')!;
  const root = opened(first(staged.write(part))!);
  const id = newId();
  root.children.push(create('p188:author', { id, name, initials, userId, providerId }));
  if (!root.open.includes('xmlns:p188')) setAttribute(root, 'xmlns:p188', namespaces.p188);
  return id;
}

export const newId = (): string => `{${crypto.randomUUID().toUpperCase()}}`;

const initialsOf = (name: string): string =>
  name
    .split(/[\s,.-]+/)
    .map(word => [...word][0] ?? '')
    .join('')
    .toUpperCase();

/** The id that a shape got when it was made, and keeps in every copy of the file. */
export const shapeCreationId = (shape: LosslessNode): string =>
  attribute(walk(shape, 'creationId')[0], 'id') ?? '{00000000-0000-0000-0000-000000000000}';
