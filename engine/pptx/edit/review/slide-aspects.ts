// Takes over what another version changed of a slide itself: its background, notes and comments, how it comes and whether
// it is shown.
import { attributeName, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { childNamed, elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import { layoutUnder } from '#pptx/building/other-decks/copy-design.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { SlideAspect } from '#pptx/compare/revisions.ts';
import { shapePairs } from '#pptx/compare/same-shapes.ts';
import { shapesOf } from '#pptx/compare/same-things.ts';
import { copyTiming } from '#pptx/edit/animations/copy-timing.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { knownDesign } from '#pptx/edit/masters/apply-theme.ts';
import { addMasterCopy, masterAt, masterOfSlide } from '#pptx/edit/masters/master-list.ts';
import { dropMastersLeftUnused, mastersUsedBySlides } from '#pptx/edit/masters/unused-masters.ts';
import { writeSlideNotes } from '#pptx/edit/notes/write-notes.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { changeLayout, linkLayout } from '#pptx/edit/slides/change-layout.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { copyReferencedRelationships } from '#pptx/stored/copied-parts/copy-related.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { dropLostComments, joinComments, type RevisedSlide } from './join-comments.ts';

/** The order is that of all slides. */
export type TakenAspect = Exclude<SlideAspect, 'order'>;

/**
 * Writes one aspect of the other version into `slide`, a part of the deck that `scope` edits;
 * `revised` carries the other version's builder and the path of its slide there.
 */
type Take = (scope: EditScope, slide: string, revised: RevisedSlide) => void;

function takeHidden(scope: EditScope, slide: string, { builder, slide: other }: RevisedSlide): void {
  // Looks at the root's opening tag alone, so a `show` further down can't count. Both spellings of
  // false mean hidden; a slide without the attribute is shown.
  const isHidden = /^[^>]*?\sshow\s*=\s*["'](?:0|false)["']/.test(
    /<(?:[\w-]+:)?sld\b[^>]*>/.exec(builder.getPartXml(other)!)?.[0] ?? '',
  );
  editPart(scope, slide, root => {
    // Being shown is the default, so a shown slide loses the attribute instead of getting a value,
    // and one that never had it is left as it is.
    if (isHidden) setAttribute(root, 'show', '0');
    else if (attributeName(root, 'show')) removeAttribute(root, 'show');
  });
}

function takeNotes(scope: EditScope, slide: string, { builder, slide: other }: RevisedSlide): void {
  // The parsed slides are looked up by the position of the part among the slide paths. Where the
  // other slide has no notes, the text falls back to an empty string and is written all the same,
  // so notes that were removed there are emptied here too.
  const index = builder.getSlidePartPaths().indexOf(other);
  const { text = '', format } = parsePptx(builder.parts).slides[index]?.notes ?? {};
  writeSlideNotes(scope, slide, {
    text,
    ...(format && { marks: format.marks, lineBreaks: format.lineBreaks }),
  });
}

/**
 * Says which children of which element `takeElements` exchanges.
 */
interface Meant {
  /**
   * Runs on the root of both slides, so it has to find its element in either.
   */
  readonly holder: (root: NativeElement) => NativeElement;
  /**
   * Is asked about direct children of the holder only, not about anything deeper.
   */
  readonly isMeant: (element: NativeElement) => boolean;
  /** What they stand behind where there are none yet; else they are the first. */
  readonly behind: readonly string[];
  /** Changes what is taken over. */
  readonly written?: (xml: string) => string;
}

/**
 * Exchanges the meant children for those of the other slide and leaves the remaining text as it
 * was. If the other slide has none, the old ones are just cut out; if this one has none, the new
 * ones go in behind their usual neighbours.
 */
function takeElements(
  scope: EditScope,
  slide: string,
  { builder, slide: other }: RevisedSlide,
  { holder, isMeant, behind, written = xml => xml }: Meant,
): void {
  const theirs = rootElement(builder.getPartXml(other)!);
  const route = { parts: scope.parts, sourceParts: builder.parts, samePresentation: true };
  const before = scope.text(slide);
  const root = rootElement(before);
  const place = holder(root);
  // Relationship ids count only within their own part, so what the markup refers to is copied over
  // for this slide first; then the fragment is fitted to the namespaces that are declared here.
  const taken = holder(theirs)
    .children.filter(isMeant)
    .map(({ xml, namespaces }) =>
      scopeNativeFragment(
        copyReferencedRelationships(written(xml), { ...route, destination: slide, source: other }),
        root.namespaces,
        namespaces,
      ),
    );
  const old = place.children.filter(isMeant);
  // The last such child in the slide counts, whatever the order of the names in `behind`. With
  // none of them there, the place is right after the holder's opening tag.
  const last = place.children.findLast(({ localName }) => behind.includes(localName));
  const start = old[0]?.start ?? last?.end ?? place.openingEnd;
  // All new elements go where the first old one stood, and the other old ones become empty. With
  // old ones at 100–140 and 150–180, the first span gets the joined text and the second gets
  // nothing.
  const after = spliced(before, [
    ...old.map(({ start: from, end }, at) => ({ start: from, end, text: at === 0 ? taken.join('') : '' })),
    ...(old.length === 0 ? [{ start, end: start, text: taken.join('') }] : []),
  ]);
  scope.write(slide, before, after);
  if (old.length > 0)
    releaseDeletedShapeRelationships(scope.parts, slide, old.map(({ xml }) => xml).join(''), after);
}

/** Under the master that the slide has here. */
function takeLayout(scope: EditScope, slide: string, { builder: source, slide: other }: RevisedSlide): void {
  const { builder } = scope;
  // The master of this slide stays; only the layout is looked for by the one that the other slide
  // uses. A new master is the business of `takeDesign`.
  const master = masterAt(builder, masterOfSlide(builder, slide));
  const layout = layoutUnder(builder, master, source, linkedPart(source.parts, other, 'slideLayout')!);
  // Its placeholders may have been taken over already.
  if (holdersIn(scope.text(slide)) === holdersIn(source.getPartXml(other)!)) linkLayout(scope, slide, layout);
  else changeLayout(scope, slide, layout);
}

/**
 * Sorted, so that the same placeholders in another stacking order compare equal. The markup is
 * compared letter by letter, so any difference in how a placeholder is written counts.
 */
const holdersIn = (text: string): string =>
  elementsNamed(rootElement(text), 'ph')
    .map(({ xml }) => xml)
    .sort()
    .join();

const layoutName = (text: string) => plainAttribute(childNamed(rootElement(text), 'cSld'), 'name');

/** The master comes along, unless other slides have it already. */
function takeDesign(scope: EditScope, slide: string, { builder: source, slide: other }: RevisedSlide): void {
  const { builder, parts } = scope;
  // Has to be noted before the slide is linked anew: afterwards nobody could tell which masters
  // were in use and have just lost their last slide.
  const before = mastersUsedBySlides(builder);
  const copy = addMasterCopy(scope, source, masterOfSlide(source, other));
  // A design that the deck has already is preferred to the fresh copy.
  const { master, layouts } = knownDesign(scope, copy) ?? copy;
  const own = linkedPart(parts, slide, 'slideLayout')!;
  const theirs = linkedPart(source.parts, other, 'slideLayout')!;
  // The design is taken without the layout: if both versions use a layout of the same name, its
  // counterpart under the new master serves. If this slide is on “Title” and the other on “Two
  // Content”, the slide's own layout is sought under the new master instead.
  const isSame = layoutName(scope.text(own)) === layoutName(source.getPartXml(theirs)!);
  linkLayout(scope, slide, (isSame && layouts.get(theirs)) || layoutUnder(builder, master, builder, own));
  dropMastersLeftUnused(builder, before, scope.neededMasters());
}

/** Effects of shapes that aren't here stay away. */
function takeAnimation(scope: EditScope, slide: string, { builder, slide: other }: RevisedSlide): void {
  const theirs = builder.getPartXml(other)!;
  const pairs = shapePairs(shapesOf(scope.text(slide)), shapesOf(theirs));
  // Leads from the shape ids of the other version to those of the paired shapes here.
  const ids = new Map([...pairs].flatMap(([own, shape]) => [[shape.id, own.id] as const]));
  const isMeant = ({ localName }: NativeElement) => localName === 'timing';
  const [timing] = rootElement(theirs).children.filter(isMeant);
  const played = timing ? [...timing.xml.matchAll(/\sspid="(\d+)"/g)].map(([, id]) => id!) : [];
  // Also true when nothing is played: without a timing over there, `takeElements` removes the one
  // here.
  if (played.every(id => ids.has(id))) {
    takeElements(
      scope,
      slide,
      { builder, slide: other },
      {
        holder: root => root,
        isMeant,
        behind: ['cSld', 'clrMapOvr', 'transition', 'AlternateContent'],
        // One pass over the text, so ids that change places don't run into each other: with 2→5
        // and 5→2, a 5 that was just written isn't turned back into 2.
        written: xml => xml.replace(/(\sspid=")(\d+)/g, (_, name: string, id: string) => name + ids.get(id)!),
      },
    );
    return;
  }
  // The old timing goes first, since the check below takes any timing that it finds for one that
  // was copied.
  editPart(scope, slide, root => removeChildren(root, 'timing'));
  const from = { sourceParts: builder.parts, source: other, samePresentation: true };
  copyTiming(scope, { parts: scope.parts, destination: slide, ...from }, ids);
  // Complains only if a shape here is animated there and still nothing could be copied. If none of
  // the animated shapes is here, the slide simply ends up without animation.
  if (played.some(id => ids.has(id)) && !rootElement(scope.text(slide)).children.some(isMeant))
    throw new UserFacingError(tr('Accept the new shapes of this slide first: its animation needs them.'));
}

/**
 * The record type asks for an entry for each aspect, so a new one without a function doesn't
 * compile.
 */
export const takeAspect: Readonly<Record<TakenAspect, Take>> = {
  hidden: takeHidden,
  notes: takeNotes,
  background: (scope, slide, revised) =>
    takeElements(scope, slide, revised, {
      holder: root => childNamed(root, 'cSld')!,
      // A background stands before the shape tree, hence no neighbours to stand behind: a new one
      // goes right after the opening tag.
      isMeant: ({ localName }) => localName === 'bg',
      behind: [],
    }),
  transition: (scope, slide, revised) =>
    takeElements(scope, slide, revised, {
      holder: root => root,
      // Newer transitions are wrapped in `AlternateContent`, which can hold other things as well,
      // so its content decides.
      isMeant: each =>
        each.localName === 'transition' ||
        (each.localName === 'AlternateContent' && /[<:]transition\b/.test(each.xml)),
      behind: ['cSld', 'clrMapOvr'],
    }),
  layout: takeLayout,
  design: takeDesign,
  animation: takeAnimation,
  comments: joinComments,
  lostComments: dropLostComments,
};
