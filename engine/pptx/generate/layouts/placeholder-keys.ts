// The names by which whoever adds a slide says what its placeholders hold.
import { attribute } from '#core/lossless/attributes.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import { newSlidePlaceholders } from '#pptx/edit/slides/new-slide.ts';

/** A type that occurs once is its own key; else each placeholder has one with its number. */
export function placeholderKeys(builder: PptxBuilder, layoutPath: string): string[] {
  const placeholders = newSlidePlaceholders(builder.getPartXml(layoutPath) ?? '');
  return placeholders.map(({ type, ph }) => {
    const isOnly = placeholders.filter(other => other.type === type).length === 1;
    return isOnly ? type : `${type}[id:${attribute(ph, 'idx') ?? '0'}]`;
  });
}

interface KnownLayout {
  readonly path: string;
  readonly id: string;
  readonly master: string;
  readonly name: string;
  /** How an edit names it. */
  readonly choice: string;
}

const layoutsOf = (builder: PptxBuilder): readonly KnownLayout[] =>
  builder.getSlideMasterCatalog().flatMap((master, place) =>
    master.layouts.map(({ partPath: path, id, name }, index) => {
      const choice = place === 0 ? `layoutIndex ${index}` : `layoutPath "${path}"`;
      return { path, id, master: master.id, name, choice };
    }),
  );

/** How many characters the placeholders of a layout hold, by their numbers. */
export type Capacities = (layoutPath: string) => ReadonlyMap<number, number>;

const mostNamed = 3;

/** The layouts for new slides: on which slides one sees how each looks, its keys, and how much text they hold. */
export function layoutLines(builder: PptxBuilder, capacities: Capacities): string[] {
  const used = builder.getSlidePartPaths().map(slide => linkedPart(builder.parts, slide, 'slideLayout'));
  const lines = layoutsOf(builder).map(({ path, name, choice }) => {
    const placeholders = newSlidePlaceholders(builder.getPartXml(path) ?? '');
    const known = capacities(path);
    const keys = placeholderKeys(builder, path).map((key, index) => {
      const held = known.get(Number(attribute(placeholders[index]!.ph, 'idx') ?? 0));
      return held === undefined ? key : `${key} (${held})`;
    });
    const slides = used.flatMap((layout, index) => (layout === path ? index + 1 : []));
    const more = slides.length > mostNamed ? ' …' : '';
    const seen = slides.length > 0 ? ` (as slide ${slides.slice(0, mostNamed).join(', ')}${more})` : '';
    return `- ${choice} "${name}"${seen}: ${keys.join(', ') || 'no placeholders'}`;
  });
  return [
    'Layouts for new slides, with the keys of their placeholders (and how many characters fit):',
    ...lines,
  ];
}

/** What is wrong with the keys of slides that the operations add: a text for a placeholder that isn't there is lost. */
export function unknownPlaceholderKeys(
  builder: PptxBuilder,
  operations: readonly PptxEditOperation[],
): string[] {
  const layouts = layoutsOf(builder);
  return operations.flatMap((operation, index) => {
    const { type, placeholderText: texts, layoutPath, layoutId, layoutIndex = 0 } = operation;
    if (type !== 'deck.insertSlide' || typeof texts !== 'object' || texts === null) return [];
    const layout = layouts.find(each => {
      if (layoutPath !== undefined) return each.path === `/${String(layoutPath).replace(/^\//, '')}`;
      return layoutId === undefined ? each.choice === `layoutIndex ${layoutIndex}` : each.id === layoutId;
    });
    // The batch itself says that there is no such layout, or an earlier operation makes it.
    if (!layout) return [];
    const placeholders = newSlidePlaceholders(builder.getPartXml(layout.path) ?? '');
    const keys = placeholderKeys(builder, layout.path);
    const known = new Set([...keys, ...placeholders.flatMap(({ type: bare, name }) => [bare, name])]);
    const unknown = Object.keys(texts).filter(key => !known.has(key));
    return unknown.map(
      key =>
        `operations[${index}]: layout "${layout.name}" has no placeholder "${key}", only ${keys.join(', ') || 'none'}.`,
    );
  });
}
