// The marks by which slides and their placeholders are known wherever they go.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart, identityOf } from '#pptx/edit/shapes/edit-shape.ts';
import { creationIdOf } from '#pptx/stored/copied-parts/slide-links.ts';
import { newSlidePlaceholders } from './new-slide.ts';

export interface NewSlideIdentity {
  readonly slideCreationId?: number | undefined;
  /** Of the placeholders, in their order. */
  readonly creationIds?: readonly string[];
  /** The ids of shapes go on behind those of the layout, or of the master's first layout. */
  readonly afterOwnLayout?: boolean;
  readonly afterDefaultLayout?: boolean;
}

/** The lowest number that no slide has. */
export function lowestSlideId(builder: PptxBuilder): number {
  const used = new Set(builder.getSlides().map(slide => slide.id));
  let id = 256;
  while (used.has(id)) id++;
  return id;
}

const uri = '{BB962C8B-B14F-4D97-AF65-F5344CB8AC3E}';
const namespace = 'http://schemas.microsoft.com/office/powerpoint/2010/main';

/** Marks a new slide as asked. Where another slide has the mark already, it and its shapes get others. */
export function identifySlide(
  scope: EditScope,
  slide: string,
  layout: string,
  { slideCreationId, creationIds = [], afterOwnLayout, afterDefaultLayout }: NewSlideIdentity,
): void {
  const others = scope.builder.getSlidePartPaths().filter(path => path !== slide);
  const isTaken =
    slideCreationId !== undefined &&
    others.some(path => creationIdOf(scope.builder.getPartXml(path)) === String(slideCreationId));
  const mark = isTaken ? Number.parseInt(newGuid().slice(1, 9), 16) : slideCreationId;
  const spent = afterOwnLayout ? layout : afterDefaultLayout ? firstLayoutBeside(scope, layout) : undefined;
  const offset = spent === undefined ? 0 : newSlidePlaceholders(scope.text(spent)).length;
  if (mark === undefined && offset === 0 && creationIds.length === 0) return;
  editPart(scope, slide, root => {
    const common = first(root, 'cSld');
    if (common === undefined) return;
    if (mark !== undefined) {
      const id = create('p14:creationId', { 'xmlns:p14': namespace, val: mark });
      common.children.push(create('p:extLst', {}, [create('p:ext', { uri }, [id])]));
    }
    elements(first(common, 'spTree') ?? common, 'sp').forEach((shape, index) => {
      const identity = identityOf(shape);
      if (offset > 0) setAttribute(identity, 'id', String(Number(attribute(identity, 'id')) + offset));
      const [known] = walk(identity, 'creationId');
      if (known && creationIds[index] && !isTaken) setAttribute(known, 'id', creationIds[index]);
    });
  });
}

function firstLayoutBeside({ builder }: EditScope, layout: string): string | undefined {
  const masters = builder.getSlideMasterCatalog();
  return masters.find(({ layouts }) => layouts.some(each => each.partPath === layout))?.layouts[0]?.partPath;
}
