// What those hear who have a slide read to them: which slide it is, and what is selected on it.
import { lengthText } from '#pages/shared/settings/lengths.ts';
import { topLevelShapes } from '#pages/slides/shapes/selection.ts';
import type { TextTarget } from '#pages/slides/typing/text-target.ts';
import type { ShapeKind, SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { textLanguage, tr } from '#types/tr.ts';
import { titleTextOf } from '#viewer/context/deck-places.ts';

const kinds: Readonly<Record<ShapeKind, string>> = {
  AUTO_SHAPE: tr('shape'),
  TEXT_BOX: tr('text box'),
  FREEFORM: tr('freeform'),
  PLACEHOLDER: tr('placeholder'),
  PICTURE: tr('picture'),
  LINE: tr('line'),
  GROUP: tr('group'),
  TABLE: tr('table'),
  CHART: tr('chart'),
  DIAGRAM: tr('diagram'),
  MEDIA: tr('film or sound'),
  EMBEDDED_OLE_OBJECT: tr('embedded object'),
  GRAPHIC_FRAME: tr('object'),
};

/** `Slide 3: The title`. */
export function toldSlide(slide: Slide): string {
  const [number, title] = [slide.index + 1, titleTextOf(slide)];
  const told = title ? tr('Slide {number}: {title}', { number, title }) : tr('Slide {number}', { number });
  return slide.hidden ? `${told} ${tr('(hidden)')}` : told;
}

/** All that a slide says in a show, in the order in which it is read; pictures by their alternative text. */
export function toldInShow(slide: Slide, count: number): string {
  const title = titleTextOf(slide);
  const items = new Set(slide.shapes.flatMap(({ diagram }) => diagram?.items?.map(({ id }) => id) ?? []));
  const texts = slide.shapes
    // A diagram says what stands in its shapes.
    .filter(shape => !shape.hidden && !shape.decorative && !items.has(shape.smartArtPointId ?? ''))
    .map(shape => textOf(shape) || shape.descr || shape.title);
  const place = tr('Slide {number} of {count}', { number: slide.index + 1, count });
  return [place, title, ...texts.filter(text => text !== title)].filter(Boolean).join('. ');
}

/** One shape with its name, kind, texts and place; of several, how many there are and their names. */
export function toldSelection(slide: Slide, selected: readonly SlideShape[]): string {
  const [shape] = selected;
  if (!shape) {
    const count = topLevelShapes(slide).length;
    return `${toldSlide(slide)}. ${tr('Objects: {count}. Tab selects them one by one.', { count })}`;
  }
  if (selected.length === 1) return toldShape(shape);
  const names = new Intl.ListFormat(textLanguage(), { type: 'conjunction' }).format(
    selected.map(({ name }) => name),
  );
  return tr('{count} objects: {names}', { count: selected.length, names });
}

function toldShape(shape: SlideShape): string {
  const { name, shapeType, title, descr, decorative } = shape;
  const length = (pixels: number) => lengthText(pixels);
  const place = tr('{left} from the left, {top} from the top, {width} wide, {height} high', {
    left: length(shape.left),
    top: length(shape.top),
    width: length(shape.width),
    height: length(shape.height),
  });
  const texts = [title, descr, decorative ? tr('decorative') : '', textOf(shape)];
  return [`${name}, ${kinds[shapeType]}`, ...texts.filter(Boolean), place].join('. ');
}

/** What a shape says on one line: a table by its cells, a diagram by its items, a chart by its title. */
function textOf({ textContent, tableData, diagram, chartData }: SlideShape): string {
  const cells = tableData?.rowData.flatMap(row => row.cells);
  const texts = (cells ?? diagram?.items)?.map(({ text }) => text);
  return (texts ?? [chartData?.chart?.title?.text ?? textContent])
    .map(text => text.replace(/\s+/g, ' ').trim())
    .filter(Boolean)
    .join(', ');
}

/** Where the text stands that is typed into: its shape, and of a table the cell. */
export const toldTarget = ({ shape, cell }: TextTarget): readonly string[] => [
  shape.name,
  ...(cell
    ? [tr('row {row}', { row: cell.row + 1 }), tr('column {column}', { column: cell.column + 1 })]
    : []),
];
