// Objects of a worksheet as shapes that presentations take.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { inHost } from '#shapes/hosts/host-markup.ts';
import { unionOf } from '#shapes/place/frames.ts';
import { orientationOf } from '#shapes/place/group-transform.ts';
import { transformOf, writeBox } from '#shapes/place/write-box.ts';
import { emuPerPoint } from '#types/units.ts';
import { isQuarterTurn } from '#xlsx/edit/objects/anchors/place-anchor.ts';
import { relink, unpackObjects } from '#xlsx/edit/objects/copy-objects.ts';
import { anchorsOf, contentOf } from '#xlsx/edit/objects/drawing-edit.ts';
import { onItsSide } from '#xlsx/edit/objects/object-commands.ts';
import { withOlderForm } from './carried-equations.ts';
import { firstSlide } from './first-slide.ts';
import { renumbered } from './renumbered.ts';

export interface ObjectsOnSlide {
  /** A presentation whose first slide holds nothing but them. */
  readonly file: Uint8Array;
  /** The ids of their shapes. */
  readonly ids: readonly number[];
}

/**
 * `file` is a presentation that holds the slide they shall come to, `packed` what `packObjects` gave. They stand in the
 * middle of the slide, as they stood to each other. Nothing where a slide can't hold all of them.
 */
export function objectsOnSlide(file: Uint8Array, packed: Uint8Array): ObjectsOnSlide | undefined {
  const { source, drawing, boxes, controls = [], frames = [] } = unpackObjects(packed);
  if (!drawing || controls.length + frames.length > 0) return undefined;
  const from = new StagedParts(source);
  const root = first(from.read(drawing))!;
  const target = new OfficePackage(file);
  const parts = new StagedParts(target);
  const found = firstSlide(parts);
  if (!found) return undefined;
  const { presentation, slide } = found;
  const whole = first(parts.write(slide))!;
  const tree = first(first(whole, 'cSld')!, 'spTree')!;
  const shapes = [...boxes].flatMap(([id, box]) => {
    const content = anchorsOf(root, new Set([id])).map(contentOf)[0];
    const shape = content && inHost(content, 'slide');
    return shape ? [{ shape, box }] : [];
  });
  if (shapes.length < boxes.size) return undefined;
  const size = first(first(parts.read(presentation)), 'sldSz');
  const middle = ['cx', 'cy'].map(name => Number(attribute(size, name) ?? 0) / emuPerPoint / 2) as [
    number,
    number,
  ];
  const frame = unionOf([...boxes.values()]);
  const [x, y] = [middle[0] - frame.width / 2 - frame.x, middle[1] - frame.height / 2 - frame.y];
  tree.children = elements(tree).slice(0, 2);
  const firsts = renumbered(
    shapes.map(({ shape }) => shape),
    2,
  );
  const ids = shapes.map(({ shape, box }, at) => {
    const id = firsts[at]!;
    stateSize(shape);
    relink(shape, from, drawing, parts, slide);
    const orientation = orientationOf(transformOf(shape));
    const own = isQuarterTurn(orientation.rotation) ? onItsSide(box) : box;
    writeBox(shape, {
      x: (own.x + x) * emuPerPoint,
      y: (own.y + y) * emuPerPoint,
      cx: own.width * emuPerPoint,
      cy: own.height * emuPerPoint,
      ...orientation,
    });
    tree.children.push(withOlderForm(shape));
    return id;
  });
  declare(whole, root);
  return { file: changedPackage(target, parts).toBytesView(), ids };
}

/** Text without a size is smaller on worksheets than on slides. */
function stateSize(shape: LosslessNode): void {
  for (const body of walk(shape, 'txBody')) {
    const usual = first(first(first(body, 'lstStyle'), 'lvl1pPr'), 'defRPr');
    if (attribute(usual, 'sz') === undefined) stateSizeIn(body);
  }
}

function stateSizeIn(body: LosslessNode): void {
  const ofText = (name: string) => walk(body, name).filter(each => !each.name.startsWith('m:'));
  for (const run of ofText('r')) if (!first(run, 'rPr')) setChild(run, create('a:rPr'));
  for (const look of ['rPr', 'endParaRPr'].flatMap(ofText))
    if (attribute(look, 'sz') === undefined) setAttribute(look, 'sz', '1100');
}

/** The prefixes that the objects use; those of a slide mean the same in all presentations. */
function declare(slide: LosslessNode, drawing: LosslessNode): void {
  const known = bindingsAt(slide);
  for (const [prefix, address] of Object.entries(bindingsAt(drawing)))
    if (prefix && known[prefix] === undefined) setAttribute(slide, `xmlns:${prefix}`, address);
}
