// Laid-out text as scene primitives, in the coordinates of the shape's upright box.
import { mathPrimitives } from '#math/layout/paint-math.ts';
import { translatePrimitive } from '#painting/scene/move-primitive.ts';
import { pictureFill } from '#painting/shapes/picture-fill.ts';
import { paragraphAddress, textAddress } from '#text/model/text-addresses.ts';
import type { LinePiece, PlacedLine, TextBend, TextLayout } from '#text/model/text-layout.ts';
import { bentLetters } from '#text/warps/bent-letters.ts';
import type { Box, Primitive, SceneSource, TextPrimitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { shownLines } from './overflow.ts';
import { standsUpright, uprightGlyphs } from './upright-glyphs.ts';

/**
 * Back to front. Text on its side has a transform of its own. With `source`, the place of the whole body, every text
 * tells its paragraph's.
 */
export function paintLayout(
  layout: TextLayout,
  measure: TextMeasurer,
  source?: SceneSource,
): readonly Primitive[] {
  const [a, b, , , x, y] = layout.plane;
  // The angle of the plane's x axis, in degrees: a plane whose first two entries are 0 and 1 gives
  // 90, one that only moves gives 0.
  const rotation = (Math.atan2(b, a) * 180) / Math.PI;
  const primitives = shownLines(layout, measure).flatMap(line => {
    const [marker, text] = [paintMarker(line), paintLine(line, layout, measure)];
    if (!source) return [...marker, ...text];
    // With the body at `s1`, the marker of paragraph 2 gets `s1/p2` and its text `s1/p2/t`.
    const address = paragraphAddress(source.address ?? '', line.paragraph);
    return [
      ...located(marker, { ...source, address }),
      ...located(text, { ...source, address: textAddress(address) }),
    ];
  });
  const isStraight = Math.abs(rotation) < 1e-9;
  // The clip is a box along the axes of the upright box, so it is made only where the plane
  // doesn't turn.
  const clip = layout.overflow === 'clip' && isStraight ? { clip: clipOf(layout) } : undefined;
  return primitives.map(primitive => {
    // Upright glyphs and bent letters that carry a transform have already been led through the
    // plane or the bend; moving them here would do it twice.
    if (primitive.transform) return primitive;
    if (isStraight) return { ...translatePrimitive(primitive, x, y), ...clip };
    return { ...primitive, transform: { x, y, rotation } };
  });
}

/** Wider than any page. */
const farOut = 100_000;

/**
 * The room's corner is where the plane moves its origin. With x 10 and width 200, a body that
 * reaches out is clipped from -99990 over 200200 points, so only its top and bottom edges cut.
 */
function clipOf({ plane: [, , , , x, y], width, height, reachesOut }: TextLayout): Box {
  return reachesOut ? { x: x - farOut, y, width: width + 2 * farOut, height } : { x, y, width, height };
}

type Placed = Exclude<Primitive, { kind: 'line' }>;

/**
 * Highlights and pictures pass through without a source; only text can be found again by address.
 */
const located = (items: readonly Placed[], source: SceneSource): Placed[] =>
  items.map(item => (item.kind === 'text' ? { ...item, source } : item));

/** Letters stand on whole points, wherever the lines before them ended. */
const baselineOf = ({ line, y }: PlacedLine): number => Math.round(y + line.baseline);

function paintLine(placed: PlacedLine, layout: TextLayout, measure: TextMeasurer): Placed[] {
  const { line, x } = placed;
  const { bend } = layout;
  // A bend takes the whole line from here on, so the highlights and upright glyphs below are for
  // unbent lines only.
  if (bend) return line.pieces.flatMap(piece => bentPiece(piece, placed, bend, measure));
  const baseline = baselineOf(placed);
  // Gathered apart from the texts and put before them, so that the highlight of one piece can't
  // cover letters of its neighbor.
  const highlights = line.pieces.flatMap(piece => highlightOf(piece, placed));
  const texts = line.pieces.flatMap(piece => {
    if (layout.upright && standsUpright(piece)) return uprightGlyphs(piece, placed, layout.plane, measure);
    const { shownAs, font } = piece.span;
    // Comes before the test for visible text, because an equation is drawn from its box and not
    // from the piece's text.
    if (shownAs?.kind === 'equation') {
      return mathPrimitives(shownAs.box, x + piece.x, baseline, font.color) as Placed[];
    }
    if (!isSeen(piece)) return [];
    const text = paintPiece(piece, x, baseline);
    return [...pictureIn(text, piece, placed), text];
  });
  return [...highlights, ...texts];
}

const isSeen = ({ text, span: { font } }: LinePiece) =>
  text !== '' && (text.trim() !== '' || Boolean(font.underline ?? font.strike ?? font.doubleStrike));

function paintPiece(piece: LinePiece, x: number, baseline: number): TextPrimitive {
  // A spread font adds its gap behind the last letter too. Three letters 30 wide with 6 to spare
  // get gaps of 3: the piece is 36 wide, and with `lastGap` its layout width is 39.
  const { span, text, width, rtl, font = span.font, lastGap = 0 } = piece;
  return {
    kind: 'text',
    x: x + piece.x,
    y: baseline - (span.raise ?? 0),
    text,
    font,
    layoutWidth: width + lastGap,
    ...(rtl && { direction: 'rtl' }),
    ...(span.hyperlink && { hyperlink: span.hyperlink }),
  };
}

function bentPiece(piece: LinePiece, placed: PlacedLine, bend: TextBend, measure: TextMeasurer): Placed[] {
  // Bending one piece at a time keeps each letter tied to the span whose picture may fill it; the
  // line's own measures stay.
  const alone = { ...placed, line: { ...placed.line, pieces: [piece] } };
  return bentLetters(alone, bend, measure).flatMap(letter => {
    const { transform, ...text } = letter;
    // In the letter's own plane, in which the line stands as it would without the bend.
    const line = { ...placed, y: text.y - placed.line.baseline };
    // The picture is as wide as the piece, so its box starts at the letter's x plus its fill
    // offset. It then takes the letter's transform, to stay in place behind it.
    const pictures = pictureIn(text, piece, line, text.x + (text.fillSpan?.offset ?? 0));
    return [...pictures.map(each => ({ ...each, ...(transform && { transform }) })), letter];
  });
}

/** The picture that fills the letters of a piece, whose part of the line it covers. */
function pictureIn(
  text: TextPrimitive,
  { span, width }: LinePiece,
  { line, y }: PlacedLine,
  x = text.x,
): Placed[] {
  if (!span.picture) return [];
  const { uri, fill } = span.picture;
  const box = { x, y, width, height: line.height };
  // The path has no commands and serves only as a box; the clip path that comes back is dropped,
  // since the letters shape the picture. They count as filled here even if the text's font has no
  // fill.
  return pictureFill({ type: 'picture', ...fill }, uri, { kind: 'path', ...box, commands: [] }, {}).map(
    ({ clipPath: _, ...picture }) => ({
      ...picture,
      letters: { ...text, font: { ...text.font, noFill: false } },
    }),
  );
}

function highlightOf(piece: LinePiece, { line, x, y }: PlacedLine): Placed[] {
  const { highlight: fill } = piece.span;
  // The box takes the height of the line, not of the font, so neighboring highlights of different
  // sizes line up.
  if (!fill || piece.width <= 0) return [];
  return [{ kind: 'rect', x: x + piece.x, y, width: piece.width, height: line.height, fill }];
}

function paintMarker(placed: PlacedLine): Placed[] {
  const { line, x } = placed;
  if (!line.marker || line.marker.waits) return [];
  const { x: left, shown } = line.marker;
  const baseline = baselineOf(placed);
  if (shown.kind === 'picture') {
    const { width, height, uri: dataUri } = shown;
    // An image is placed by its top, so one 12 high on a baseline at 40 starts at 28.
    return [{ kind: 'image', x: x + left, y: baseline - height, width, height, dataUri }];
  }
  const { text, font, width } = shown;
  return [{ kind: 'text', x: x + left, y: baseline, text, font, layoutWidth: width }];
}
