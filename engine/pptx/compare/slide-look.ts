// What a slide shows and does beside its shapes, so that two versions of it can be compared.
import { rememberedPairs } from '#core/lists/remembered.ts';
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { childNamed, elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import { linkedPart, linksOf } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import type { SlideAspect } from './revisions.ts';
import { type ComparedSlide, shapesOf } from './same-things.ts';
import type { ShapeLooks } from './shape-look.ts';
import { textOf } from './shape-text.ts';

/**
 * Each aspect is held as one string, so a plain `!==` tells whether it changed; only `said` is a
 * list, whose entries are looked up one by one.
 */
export type SlideLook = Readonly<
  Record<Exclude<SlideAspect, 'order' | 'comments' | 'lostComments'>, string>
> & {
  /** What the layout has of its own. */
  readonly form: string;
  /** What people wrote, and whether it is resolved: each comment and answer by itself. */
  readonly said: readonly string[];
};

/**
 * The part at `path` must exist in `builder`. The look is read out of the markup of the slide and
 * its linked parts; what is absent gives an empty string, so adding or removing it counts as a
 * change.
 */
export function slideLook(builder: PptxBuilder, looks: ShapeLooks, { path }: ComparedSlide): SlideLook {
  const text = builder.getPartXml(path)!;
  const root = rootElement(text);
  // Animations point at shapes by id, which can differ between versions. With this map, `spid="7"`
  // becomes the name of shape 7, or an empty string when the slide has no such shape.
  const names = new Map(shapesOf(text).map(({ id, name }) => [id, name]));
  const written = (elements: readonly (NativeElement | undefined)[]) =>
    elements.map(element => (element ? looks.markup(path, element, (_, __, value) => value) : '')).join('\n');
  // Effects are numbered anew with each change, and shapes that come from another version get other ids.
  const inTiming = (_: NativeElement, name: string, value: string) =>
    name === 'id' || name === 'grpId' ? undefined : name === 'spid' ? (names.get(value) ?? '') : value;
  const timing = childNamed(root, 'timing');
  const layout = linkedPart(builder.parts, path, 'slideLayout');
  return {
    hidden: String(plainAttribute(root, 'show') === '0'),
    layout: layout ? nameOf(builder, layout) : '',
    ...(layout ? designOf(looks, layout, builder) : { design: '', form: '' }),
    background: written([childNamed(childNamed(root, 'cSld'), 'bg')]),
    notes: notesOf(builder, path),
    said: commentsOf(builder, path),
    transition: written(elementsNamed(root, 'transition')),
    animation: timing ? looks.markup(path, timing, inTiming) : '',
  };
}

/** What every program writes in the same way. */
const plain: readonly SlideAspect[] = ['hidden', 'notes'];

/**
 * With `isRewritten`, only `hidden` and `notes` are compared as strings, since other markup may
 * differ without a real change. Comments are compared either way.
 */
export const changedSlideAspects = (
  before: SlideLook,
  after: SlideLook,
  isRewritten = false,
): readonly SlideAspect[] => {
  // `said` and `form` are no aspects themselves. `said` is also a new array for each look, so
  // `!==` would always report it.
  const { said, form, ...look } = before;
  const aspects = (Object.keys(look) as (keyof typeof look)[]).filter(
    aspect => look[aspect] !== after[aspect] && (!isRewritten || plain.includes(aspect)),
  );
  // A layout's own markup matters only while its name stays the same; with another name, `layout`
  // is reported already. The change counts as `design`, which must not be listed twice.
  const isOtherForm = look.layout === after.layout && form !== after.form && !isRewritten;
  // True when `other` holds an entry that `one` doesn't. From `['false A']` to `['false A', 'false
  // B']` only `comments` is reported; swapping the two looks gives `lostComments`. Order and
  // repeats make no difference.
  const lacks = (one: readonly string[], other: readonly string[]) => other.some(each => !one.includes(each));
  return [
    ...aspects,
    ...(isOtherForm && !aspects.includes('design') ? (['design'] as const) : []),
    ...(lacks(said, after.said) ? (['comments'] as const) : []),
    ...(lacks(after.said, said) ? (['lostComments'] as const) : []),
  ];
};

const nameOf = (builder: PptxBuilder, part: string) =>
  plainAttribute(childNamed(rootElement(builder.getPartXml(part)!), 'cSld'), 'name') ?? '';

type Design = Pick<SlideLook, 'design' | 'form'>;

/** The layout, and its master with the theme; most slides share theirs. */
const designOf = rememberedPairs((looks: ShapeLooks, layout: string, builder: PptxBuilder): Design => {
  // The theme is reached through the master, so without a master both count as empty.
  const master = linkedPart(builder.parts, layout, 'slideMaster');
  const theme = master && linkedPart(builder.parts, master, 'theme');
  const [form = '', ...others] = [layout, master, theme].map(part => {
    const root = part && rootElement(builder.getPartXml(part)!);
    // Lists of layouts name what has ids of its own in each deck.
    return root
      ? looks.markup(
          part,
          root,
          (_, __, value) => value,
          ({ localName }) => localName === 'extLst' || localName === 'sldLayoutIdLst',
        )
      : '';
  });
  // Layout `L` and master `M` without a theme give the form `L` and the design `M` followed by a
  // line feed.
  return { form, design: others.join('\n') };
});

function notesOf(builder: PptxBuilder, slide: string): string {
  const notes = linkedPart(builder.parts, slide, 'notesSlide');
  if (!notes) return '';
  const shapes = elementsNamed(rootElement(builder.getPartXml(notes)!), 'sp');
  // Only body placeholders count, so other shapes on the notes page don't show up as changed
  // notes.
  const isBody = (shape: NativeElement) =>
    elementsNamed(shape, 'ph').some(each => plainAttribute(each, 'type') === 'body');
  return shapes
    .filter(isBody)
    .map(shape => textOf(shape))
    .join('\n');
}

function commentsOf(builder: PptxBuilder, slide: string): readonly string[] {
  // Links to parts that the package lacks are dropped here, because the part's XML is taken for
  // granted below.
  const lists = linksOf(builder.parts, slide).filter(
    ({ kind, target }) => kind === 'comments' && builder.parts.has(target),
  );
  return lists
    .flatMap(({ target }) => {
      const root = rootElement(builder.getPartXml(target)!);
      return [...elementsNamed(root, 'cm'), ...elementsNamed(root, 'reply')];
    })
    .map(comment => {
      const older = childNamed(comment, 'text');
      const body = childNamed(comment, 'txBody');
      // Tags go before entities are decoded; the other way round, a typed `&lt;b&gt;` would turn
      // into a tag and vanish.
      const said = older
        ? decodeSlideXmlEntities(older.xml.replace(/<[^>]*>/g, ''))
        : body
          ? textOf(body)
          : '';
      // The state is part of the entry: a resolved "Done" reads `true Done`, and one with any
      // other status, or none, `false Done`.
      return `${plainAttribute(comment, 'status') === 'resolved'} ${said}`;
    });
}
