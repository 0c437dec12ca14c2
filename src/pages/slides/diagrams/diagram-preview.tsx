// What a diagram will look like, in outlines.
import { attr, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { DiagramItem } from '#smartart/create/diagram-items.ts';
import type { DiagramLayout } from '#smartart/create/layouts.ts';
import { diagramData } from '#smartart/create/new-data.ts';
import { drawDiagram } from '#smartart/draw-diagram.ts';
import { tr } from '#types/tr.ts';

/** EMU, in the form of most slides. */
const frame = { width: 9_600_000, height: 5_400_000 };

/**
 * Goes through the same steps as a real diagram: the items become data XML, which is parsed and
 * laid out with the layout's definition, and each `sp` of the resulting tree is drawn as an
 * outline. This happens on every render, so the picture follows the typing. The view box is
 * measured in EMU like the shapes, which spares converting them.
 */
export function DiagramPreview({
  layout,
  items,
}: {
  readonly layout: DiagramLayout;
  readonly items: readonly DiagramItem[];
}) {
  const options = { lang: 'en-US', layoutId: layout.id, category: layout.category, drawing: '' };
  const tree = drawDiagram(
    { data: parseXmlText(diagramData(items, options)), layout: parseXmlText(layout.definition) },
    frame,
  );
  return (
    <svg
      className="diagram-preview"
      viewBox={`0 0 ${frame.width} ${frame.height}`}
      role="img"
      aria-label={tr('Preview')}
    >
      {children(tree, 'sp').map((shape, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: shapes have no other name here
        <Outline key={at} shape={shape} />
      ))}
    </svg>
  );
}

/**
 * Draws one shape in a simple form. A shape with points becomes a line through them, right arrows
 * and chevrons become polygons, and every other preset, or none, a rectangle. Places and sizes
 * that are missing count as 0.
 */
function Outline({ shape }: { readonly shape: XmlNode }) {
  const place = child(child(shape, 'spPr'), 'xfrm');
  const [x, y] = ['x', 'y'].map(name => numberAttr(child(place, 'off'), name, 0)) as [number, number];
  const [width, height] = ['cx', 'cy'].map(name => numberAttr(child(place, 'ext'), name, 0)) as [
    number,
    number,
  ];
  // The file format counts rotation in 60,000ths of a degree, SVG in degrees: 5,400,000 becomes
  // 90. The turn goes around the middle of the shape.
  const turn = numberAttr(place, 'rot', 0) / 60_000;
  const rotation = `rotate(${turn} ${x + width / 2} ${y + height / 2})`;
  // Points count from the shape's own corner, so its offset is added.
  const corners = descendants(shape, 'pt').map(
    point => `${x + numberAttr(point, 'x', 0)},${y + numberAttr(point, 'y', 0)}`,
  );
  if (corners.length > 0) return <polyline points={corners.join(' ')} />;
  const preset = attr(descendants(shape, 'prstGeom')[0], 'prst');
  // The length of the point of an arrow or chevron, half the shorter side: 100 for a shape of 400
  // by 200.
  const tip = Math.min(width, height) / 2;
  // Takes x as a distance from the left edge but y as a share of the height. In an arrow of 400 by
  // 200 at the origin, [width - tip, 0.2] becomes 300,40.
  const across = (...points: readonly (readonly [number, number])[]) =>
    points.map(([left, top]) => `${x + left},${y + top * height}`).join(' ');
  if (preset === 'rightArrow')
    return (
      <polygon
        data-arrow
        points={across(
          [0, 0.2],
          [width - tip, 0.2],
          [width - tip, 0],
          [width, 0.5],
          [width - tip, 1],
          [width - tip, 0.8],
          [0, 0.8],
        )}
        transform={rotation}
      />
    );
  if (preset === 'chevron')
    return (
      <polygon
        points={across([0, 0], [width - tip, 0], [width, 0.5], [width - tip, 1], [0, 1], [tip, 0.5])}
      />
    );
  // A sixth of the shorter side, so 200 gives a radius of about 33; other shapes have sharp
  // corners.
  const round = preset === 'roundRect' ? tip / 3 : 0;
  return <rect x={x} y={y} width={width} height={height} rx={round} transform={rotation} />;
}
