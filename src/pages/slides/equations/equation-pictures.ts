// What programs without equations show of them: a picture of their shape, painted for a save.
import { partPicture } from '#pages/output/pictures/part-picture.ts';
import { blobUri } from '#pages/slides/deck/deck-pictures.ts';
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import { frameOf } from '#pages/slides/shapes/frames.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { EquationPicture } from '#pptx/edit/text/equations/equation-picture.ts';

/** For the shapes whose text isn't in `opened` as it is now: all others keep their pictures. */
export async function equationPictures(
  session: DeckSession,
  deck: DeckModel,
  opened: DeckModel,
): Promise<readonly DeckOperation[]> {
  // Slides are paired by part path, not by position, so reordering alone repaints nothing. A slide
  // without a partner has all its paintable equations treated as changed.
  const before = new Map(opened.slides.map(slide => [slide.partPath, slide]));
  const operations = deck.slides.map(async (slide): Promise<readonly DeckOperation[]> => {
    const shapes = changedShapes(slide, before.get(slide.partPath));
    if (shapes.length === 0) return [];
    const pictures = await Promise.all(shapes.map(shape => pictureOf(session, slide, shape)));
    return [{ type: 'text.equationPictures', slideIndex: slide.index, pictures }];
  });
  // `Promise.all` keeps the order of the deck although slides are painted side by side. One
  // picture that fails rejects the whole call.
  return (await Promise.all(operations)).flat();
}

function changedShapes(slide: Slide, old: Slide | undefined): readonly SlideShape[] {
  // The same object on both sides counts as an unchanged slide, which holds as long as edits make
  // new slide objects instead of altering old ones.
  if (slide === old) return [];
  return slide.shapes.filter(shape => {
    // A picture would be mirrored with its shape.
    if (shape.sourceLayer || shape.flipH || shape.flipV || !holdsEquation(shape)) return false;
    // Only text is compared: a shape that was just moved or resized gets no new picture. A new
    // shape has nothing earlier and so differs.
    const earlier = old?.shapes.find(({ id }) => id === shape.id);
    return JSON.stringify(earlier?.textLines) !== JSON.stringify(shape.textLines);
  });
}

const holdsEquation = ({ textLines = [] }: SlideShape): boolean =>
  textLines.some(({ runs }) => runs.some(({ equation }) => equation !== undefined));

/** Upright and without its line and what it throws around it, which the copy has itself. */
async function pictureOf(session: DeckSession, slide: Slide, shape: SlideShape): Promise<EquationPicture> {
  const { rotation: _, shadow: __, glow: ___, reflection: ____, ...rest } = shape;
  const alone: SlideShape = { ...rest, outline: { none: true } };
  const { drawn, scene, images } = await session.ready({ ...slide, shapes: [alone] });
  const primitives = drawn.shapes.filter(each => each.shape.id === shape.id).flatMap(each => each.primitives);
  const { width, height } = drawn;
  const { x, y, ...size } = frameOf(alone);
  // At least 1 each way, because the insets below are divided by these sizes.
  const frame = {
    x,
    y,
    width: Math.max(1, size.width),
    height: Math.max(1, size.height),
  };
  // Insets are shares of the frame. With a frame at x 50, 200 wide, and a painted box at x 60, 180
  // wide, left is 10 / 200 = 0.05 and right is (250 - 240) / 200 = 0.05. A box reaching past the
  // frame gives negative ones.
  const { canvas, box } = partPicture({ ...scene, width, height, primitives }, images, frame);
  return {
    shapeId: String(shape.id),
    picture: await blobUri(await canvas.convertToBlob({ type: 'image/png' })),
    insets: {
      left: (box.x - frame.x) / frame.width,
      top: (box.y - frame.y) / frame.height,
      right: (frame.x + frame.width - box.x - box.width) / frame.width,
      bottom: (frame.y + frame.height - box.y - box.height) / frame.height,
    },
  };
}
