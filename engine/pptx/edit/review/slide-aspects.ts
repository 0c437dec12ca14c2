// Takes over what another version changed of a slide itself: its background, notes and comments, how it comes and whether
// it is shown.
import { attributeName, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { childNamed } from '#pptx/building/find-elements.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { TakenAspect } from '#pptx/compare/revisions.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { writeSlideNotes } from '#pptx/edit/notes/write-notes.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { copyReferencedRelationships } from '#pptx/stored/copied-parts/copy-related.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { dropLostComments, joinComments } from './join-comments.ts';

/** The same slide in the other version. */
export interface RevisedSlide {
  readonly builder: PptxBuilder;
  readonly slide: string;
}

type Take = (scope: EditScope, slide: string, revised: RevisedSlide) => void;

function takeHidden(scope: EditScope, slide: string, { builder, slide: other }: RevisedSlide): void {
  const isHidden = /^[^>]*?\sshow\s*=\s*["'](?:0|false)["']/.test(
    /<(?:[\w-]+:)?sld\b[^>]*>/.exec(builder.getPartXml(other)!)?.[0] ?? '',
  );
  editPart(scope, slide, root => {
    if (isHidden) setAttribute(root, 'show', '0');
    else if (attributeName(root, 'show')) removeAttribute(root, 'show');
  });
}

function takeNotes(scope: EditScope, slide: string, { builder, slide: other }: RevisedSlide): void {
  const index = builder.getSlidePartPaths().indexOf(other);
  const { text = '', format } = parsePptx(builder.parts).slides[index]?.notes ?? {};
  writeSlideNotes(scope, slide, {
    text,
    ...(format && { marks: format.marks, lineBreaks: format.lineBreaks }),
  });
}

interface Meant {
  readonly holder: (root: NativeElement) => NativeElement;
  readonly isMeant: (element: NativeElement) => boolean;
  /** What they stand behind where there are none yet; else they are the first. */
  readonly behind: readonly string[];
}

function takeElements(
  scope: EditScope,
  slide: string,
  { builder, slide: other }: RevisedSlide,
  { holder, isMeant, behind }: Meant,
): void {
  const theirs = rootElement(builder.getPartXml(other)!);
  const route = { parts: scope.parts, sourceParts: builder.parts, samePresentation: true };
  const before = scope.text(slide);
  const root = rootElement(before);
  const place = holder(root);
  const taken = holder(theirs)
    .children.filter(isMeant)
    .map(({ xml, namespaces }) =>
      scopeNativeFragment(
        copyReferencedRelationships(xml, { ...route, destination: slide, source: other }),
        root.namespaces,
        namespaces,
      ),
    );
  const old = place.children.filter(isMeant);
  const last = place.children.findLast(({ localName }) => behind.includes(localName));
  const start = old[0]?.start ?? last?.end ?? place.openingEnd;
  const after = spliced(before, [
    ...old.map(({ start: from, end }, at) => ({ start: from, end, text: at === 0 ? taken.join('') : '' })),
    ...(old.length === 0 ? [{ start, end: start, text: taken.join('') }] : []),
  ]);
  scope.write(slide, before, after);
  if (old.length > 0)
    releaseDeletedShapeRelationships(scope.parts, slide, old.map(({ xml }) => xml).join(''), after);
}

export const takeAspect: Readonly<Record<TakenAspect, Take>> = {
  hidden: takeHidden,
  notes: takeNotes,
  background: (scope, slide, revised) =>
    takeElements(scope, slide, revised, {
      holder: root => childNamed(root, 'cSld')!,
      isMeant: ({ localName }) => localName === 'bg',
      behind: [],
    }),
  transition: (scope, slide, revised) =>
    takeElements(scope, slide, revised, {
      holder: root => root,
      isMeant: each =>
        each.localName === 'transition' ||
        (each.localName === 'AlternateContent' && /[<:]transition\b/.test(each.xml)),
      behind: ['cSld', 'clrMapOvr'],
    }),
  comments: joinComments,
  lostComments: dropLostComments,
};
