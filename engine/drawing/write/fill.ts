// Writes fills as DrawingML.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { Fill, GradientStop, PictureTile, RelativeRect } from '#drawing/model/paint.ts';
import { makeColorElement } from './color.ts';

/** Stores the picture of a fill with the part that shows it, and gives the ids by which the part names it. */
export type RegisterPicture = (fill: Fill) => {
  readonly relationshipId?: string;
  readonly svgRelationshipId?: string;
};

const noFill = () => create('a:noFill');
const thousandths = (fraction: number | undefined, fallback = 0) =>
  Math.round((Number.isFinite(fraction) ? fraction! : fallback) * 100_000);
const sixtieths = (degrees: number) => Math.round((((degrees % 360) + 360) % 360) * 60_000);

/** A fill's element. A picture needs `register`; a fill that says nothing to show is no fill. */
export function fillElement(fill: Fill | null | undefined, register?: RegisterPicture): LosslessNode {
  switch (fill?.type) {
    case 'solid':
      return fill.color ? create('a:solidFill', {}, [makeColorElement(fill.color)]) : noFill();
    case 'gradient':
      return fill.gradientStops?.length ? gradient(fill) : noFill();
    case 'pattern':
      return create('a:pattFill', { prst: fill.patternPreset ?? 'pct5' }, [
        create('a:fgClr', {}, [makeColorElement(fill.patternForeground ?? fill.color ?? '#000000')]),
        create('a:bgClr', {}, [makeColorElement(fill.patternBackground ?? '#FFFFFF')]),
      ]);
    case 'picture':
      return pictureFill(fill, register);
    default:
      return noFill();
  }
}

/** The stops of a gradient; what lies outside the range is pulled in. Files have to have two at least. */
export function gradientStopList(given: readonly GradientStop[]): LosslessNode {
  const stops = given.length === 1 ? [0, 1].map(position => ({ ...given[0]!, position })) : given;
  return create(
    'a:gsLst',
    {},
    stops.map(({ position, color }) =>
      create('a:gs', { pos: thousandths(Math.min(1, Math.max(0, position))) }, [makeColorElement(color)]),
    ),
  );
}

function gradient(fill: Fill): LosslessNode {
  const { gradientAngle: angle, gradientRotateWithShape: rotates } = fill;
  const direction =
    typeof angle === 'number' && Number.isFinite(angle)
      ? [create('a:lin', { ang: sixtieths(angle), scaled: fill.gradientAngleScaled === false ? 0 : 1 })]
      : [gradientPath(fill)];
  return create('a:gradFill', { flip: 'none', rotWithShape: rotates === false ? 0 : 1 }, [
    gradientStopList(fill.gradientStops!),
    ...direction,
    relativeRect('a:tileRect', fill.gradientTileRect ?? oppositeOf(fill)),
  ]);
}

const center: RelativeRect = { left: 0.5, top: 0.5, right: 0.5, bottom: 0.5 };

function gradientPath({ gradientPath: path, gradientFillToRect: focus = center }: Fill): LosslessNode {
  const kind = path === 'rect' || path === 'shape' ? path : 'circle';
  return create('a:path', { path: kind }, [relativeRect('a:fillToRect', focus)]);
}

/** A gradient that spreads from a corner covers the shape only when its tile reaches over the other one. */
function oppositeOf({ gradientAngle, gradientFillToRect: focus }: Fill): RelativeRect {
  const over = (side: number | undefined) => (gradientAngle == null && side === 1 ? -1 : 0);
  return {
    left: over(focus?.right),
    top: over(focus?.bottom),
    right: over(focus?.left),
    bottom: over(focus?.top),
  };
}

/** An element with the insets of a box; sides without one are left out. */
export function relativeRect(name: string, rect: Partial<RelativeRect> = {}): LosslessNode {
  const sides = { l: rect.left, t: rect.top, r: rect.right, b: rect.bottom };
  const written = Object.entries(sides).map(([side, inset]) => [side, thousandths(inset)] as const);
  return create(name, Object.fromEntries(written.filter(([, inset]) => inset !== 0)));
}

function pictureFill(fill: Fill, register: RegisterPicture | undefined): LosslessNode {
  const { imageRelationshipId: relationshipId, svgRelationshipId } = fill;
  const named =
    relationshipId || svgRelationshipId
      ? { relationshipId, svgRelationshipId }
      : fill.imageData && register?.(fill);
  if (!named) {
    if (fill.imageData) throw new Error('Picture fills require a slide media context');
    return noFill();
  }
  const { imageRotateWithShape: rotates, imageTileMode: mode } = fill;
  return create('a:blipFill', typeof rotates === 'boolean' ? { rotWithShape: rotates ? 1 : 0 } : {}, [
    blipElement(named.relationshipId, named.svgRelationshipId, fill.imageOpacity),
    ...(fill.imageCrop ? [relativeRect('a:srcRect', fill.imageCrop)] : []),
    mode === 'tile' ? tileElement(fill.imageTile) : stretchElement(fill.imageStretchInsets),
  ]);
}

const svgUri = '{96DAC541-7B7A-43D3-8B79-37D633B846F1}';
const svgNamespace = 'http://schemas.microsoft.com/office/drawing/2016/SVG/main';

/** A picture by its relationship; a drawing (SVG) is named beside the picture that stands for it. */
export function blipElement(
  relationshipId: string | undefined,
  svgRelationshipId?: string,
  opacity = 1,
): LosslessNode {
  const alpha = opacity < 1 ? [create('a:alphaModFix', { amt: thousandths(Math.max(0, opacity)) })] : [];
  const svg =
    svgRelationshipId === undefined
      ? []
      : [
          create('a:extLst', {}, [
            create('a:ext', { uri: svgUri }, [
              create('asvg:svgBlip', { 'xmlns:asvg': svgNamespace, 'r:embed': svgRelationshipId }),
            ]),
          ]),
        ];
  return create('a:blip', relationshipId === undefined ? {} : { 'r:embed': relationshipId }, [
    ...alpha,
    ...svg,
  ]);
}

/** Has the picture fill its frame. */
export const stretchElement = (insets?: RelativeRect): LosslessNode =>
  create('a:stretch', {}, [relativeRect('a:fillRect', insets)]);

/** Repeats the picture. */
export function tileElement(tile: PictureTile | undefined): LosslessNode {
  if (tile === undefined) return create('a:tile');
  return create('a:tile', {
    tx: Math.round(tile.tx || 0),
    ty: Math.round(tile.ty || 0),
    sx: thousandths(tile.sx, 1),
    sy: thousandths(tile.sy, 1),
    flip: tile.flip ?? 'none',
    algn: tile.algn ?? 'tl',
  });
}
