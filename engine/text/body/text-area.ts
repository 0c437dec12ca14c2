// The room that a text body has in its shape, and the plane in which its lines run.
import { mapPoint, multiply, transformAffine } from '#painting/scene/affine.ts';
import type { TextBody } from '#text/model/text-body.ts';
import type { Box, Matrix } from '#types/scene.ts';

export interface TextArea {
  /** Along the lines, and across them. */
  readonly width: number;
  readonly height: number;
  /** From the text's plane to the shape's upright box. */
  readonly plane: Matrix;
  /** Lines run down the page, and the next one stands to the right of the last. */
  readonly leftToRight?: boolean;
  /** Ideographs stand upright in lines that run down the page. */
  readonly upright?: boolean;
  /** All letters stand upright, one below the other. */
  readonly stacked?: boolean;
}

interface Direction extends Pick<TextArea, 'leftToRight' | 'upright' | 'stacked'> {
  readonly turn: 'clockwise' | 'counterclockwise';
}

const directions: Readonly<Record<string, Direction>> = {
  vert: { turn: 'clockwise' },
  vert270: { turn: 'counterclockwise' },
  eaVert: { turn: 'clockwise', upright: true },
  mongolianVert: { turn: 'clockwise', upright: true, leftToRight: true },
  wordArtVert: { turn: 'clockwise', upright: true, stacked: true, leftToRight: true },
  wordArtVertRtl: { turn: 'clockwise', upright: true, stacked: true },
};

/** Insets of bodies that state none, in points. */
const usualAcross = 7.2;
const usualDown = 3.6;

/** `box` is what the shape's form leaves to text. */
export function textArea(body: TextBody, box: Box): TextArea {
  const inner = insetBox(body, box);
  const direction = directions[body.textDirection ?? 'horz'];
  if (direction) {
    const { turn, ...rest } = direction;
    return { ...turnedArea(inner, turn), ...rest };
  }
  const upright = uprightTurn(body);
  if (!upright) return straightArea(inner);
  const { quarter, residual } = upright;
  const area = quarter
    ? turnedArea(inner, quarter > 0 ? 'clockwise' : 'counterclockwise')
    : straightArea(inner);
  return { ...area, plane: multiply(turnAbout(inner, residual), area.plane) };
}

/** How much the insets take from the height that a shape gives its text. */
export const insetHeight = ({ marginTopPt = usualDown, marginBottomPt = usualDown }: TextBody): number =>
  marginTopPt + marginBottomPt;

/** How much they take from the width. */
export const insetWidth = ({ marginLeftPt = usualAcross, marginRightPt = usualAcross }: TextBody): number =>
  marginLeftPt + marginRightPt;

function insetBox(body: TextBody, { x, y, width, height }: Box): Box {
  const { marginLeftPt: left = usualAcross, marginRightPt: right = usualAcross } = body;
  const { marginTopPt: top = usualDown } = body;
  return {
    x: x + left,
    y: y + top,
    width: Math.max(1, width - left - right),
    height: height - insetHeight(body),
  };
}

const straightArea = ({ x, y, width, height }: Box): TextArea => ({
  width,
  height,
  plane: [1, 0, 0, 1, x, y],
});

const turnedArea = ({ x, y, width, height }: Box, turn: Direction['turn']): TextArea => ({
  width: Math.max(1, height),
  height: width,
  plane: turn === 'clockwise' ? [0, 1, -1, 0, x + width, y] : [0, -1, 1, 0, x, y + height],
});

function turnAbout({ x, y, width, height }: Box, degrees: number): Matrix {
  const turn = transformAffine({ x: 0, y: 0, rotation: degrees });
  const center = { x: x + width / 2, y: y + height / 2 };
  const [atX, atY] = mapPoint(turn, center.x, center.y);
  return multiply([1, 0, 0, 1, center.x - atX, center.y - atY], turn);
}

/** The turn that keeps text upright in a turned shape: a quarter in which it is set, and what is left of it. */
function uprightTurn({ textUpright, rotation = 0, flipV }: TextBody) {
  const turn = (((rotation + (flipV ? 180 : 0)) % 360) + 360) % 360;
  if (!textUpright || turn === 0) return undefined;
  const quarter = turn >= 45 && turn < 135 ? -90 : turn >= 225 && turn < 315 ? 90 : 0;
  const residual = (((-(turn + quarter) % 360) + 360) % 360) + 0;
  return { quarter, residual: residual > 180 ? residual - 360 : residual };
}
