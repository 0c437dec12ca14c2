// Who wrote the comments of a deck: one list for all slides.
import { newGuid } from '#core/bytes/new-guid.ts';
import { initialsOf } from '#core/document-properties/initials.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { linkedPart, linksOf } from './package-links.ts';
import type { PptxBuilder } from './pptx-builder.ts';

const namespace = 'http://schemas.microsoft.com/office/powerpoint/2018/8/main';
const relationships = 'http://schemas.microsoft.com/office/2018/10/relationships';

/** Leads to the comments of a slide; those of older programs have another type. */
export const commentsLink = `${relationships}/comments`;

export interface CommentAuthor {
  readonly name: string;
  readonly initials?: string;
  readonly userId?: string;
  readonly providerId?: string;
}

/** The id under which the deck knows somebody, who is added where it doesn't. */
export function authorId(
  { presentationPartPath }: PptxBuilder,
  staged: StagedParts,
  { name, initials = initialsOf(name), userId = name, providerId = 'None' }: CommentAuthor,
): string {
  // Staged parts are named without the leading slash that the builder's paths have.
  const presentation = presentationPartPath.slice(1);
  let part = staged.related(presentation, 'authors');
  // The first author of a deck brings the list into being, together with its content type and the
  // link from the presentation by which later calls find it.
  if (!part) {
    const type = 'application/vnd.ms-powerpoint.authors+xml';
    part = staged.add('ppt/authors.xml', `<p188:authorLst xmlns:p188="${namespace}"></p188:authorLst>`, type);
    staged.relate(presentation, `${relationships}/authors`, part);
  }
  // An author stored without a userId is taken to have the name as one, just as authorId assumes
  // for a missing userId. Initials and provider don't tell people apart.
  const isThem = (each: LosslessNode) =>
    attribute(each, 'name') === name && (attribute(each, 'userId') ?? name) === userId;
  const known = elements(first(staged.read(part))!, 'author').find(isThem);
  if (known) return attribute(known, 'id')!;
  const root = opened(first(staged.write(part))!);
  const id = newGuid();
  root.children.push(create('p188:author', { id, name, initials, userId, providerId }));
  // The new element is written with the p188 prefix, so a list whose root doesn't declare that
  // prefix has to get the declaration, or the markup would not be well-formed.
  if (!root.open.includes('xmlns:p188')) setAttribute(root, 'xmlns:p188', namespace);
  return id;
}

/** Has the authors of a slide that came from another deck join those of this one. */
export function joinAuthors(builder: PptxBuilder, source: PptxBuilder, slide: string): void {
  const { parts } = builder;
  const lists = linksOf(parts, slide).filter(
    ({ type, target }) => type === commentsLink && parts.has(target),
  );
  // The comments still carry the author ids of the deck they came from, so the names behind them
  // have to be looked up in that deck's list.
  const known = linkedPart(source.parts, source.presentationPartPath, 'authors');
  const authors = known && first(parseLossless(source.getPartXml(known)!));
  if (lists.length === 0 || !authors) return;
  for (const { target } of lists) {
    // The text is kept apart from the staged parts: the staged change only touches the list of
    // authors, and the comments are written back once every id in them is replaced.
    let text = builder.getPartXml(target)!;
    changeDeckParts(parts, staged => {
      for (const author of elements(authors, 'author')) {
        const id = attribute(author, 'id');
        // Only somebody whose id occurs in these comments joins, so the other authors of the
        // source deck are not brought along.
        if (!id || !text.includes(id)) continue;
        // Leaves out a missing or empty attribute, so that the defaults of authorId apply to it.
        const value = (name: string) => {
          const given = attribute(author, name);
          return given ? { [name]: given } : {};
        };
        const who = { ...value('initials'), ...value('userId'), ...value('providerId') };
        text = text.replaceAll(
          id,
          authorId(builder, staged, { name: attribute(author, 'name') ?? '', ...who }),
        );
      }
    });
    builder.setPartXml(target, text);
  }
}
