// The drawing that a diagram's file keeps for programs that can't lay it out.
import { setAttribute } from '#core/lossless/attributes.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { drawingNamespaces, emptyDrawing } from '#smartart/drawing/drawing-part.ts';
import type { StoredDiagram } from './stored-diagram.ts';

const contentType = 'application/vnd.ms-office.drawingml.diagramDrawing+xml';
const relationship = 'http://schemas.microsoft.com/office/2007/relationships/diagramDrawing';

/** Its part; a diagram without one gets it. */
export function ensureDrawing({ parts, owner, data, drawing }: StoredDiagram): string {
  if (drawing !== undefined) return drawing;
  // Put beside the data part: `ppt/diagrams/data2.xml` asks for `ppt/diagrams/drawing1.xml`. The
  // name that `add` returns is the one used from here on.
  const part = parts.add(`${data.slice(0, data.lastIndexOf('/'))}/drawing1.xml`, emptyDrawing, contentType);
  // The owner holds the relationship, not the data part, since `diagramIn` looks ids up among the
  // owner's.
  const id = parts.relate(owner, relationship, part);
  const root = first(parts.write(data))!;
  const known = walk(root, 'dataModelExt')[0];
  // Without this id `diagramIn` falls back on numbers, where data2.xml doesn't match drawing1.xml,
  // or on the owner's only drawing.
  if (known) setAttribute(known, 'relId', id);
  else addExtension(root, id);
  return part;
}

function addExtension(root: LosslessNode, relId: string): void {
  const { dgm, dsp } = drawingNamespaces;
  const extension = create('a:ext', { uri: dsp }, [
    create('dsp:dataModelExt', { 'xmlns:dsp': dsp, relId, minVer: dgm }),
  ]);
  const list = first(root, 'extLst');
  // Goes behind the extensions that the list has already, which stay.
  if (list) opened(list).children.push(extension);
  else opened(root).children.push(create('dgm:extLst', {}, [extension]));
  // `dsp` is declared on the new element itself; `a` and `dgm` have to be known from the root.
  declarePrefixes(root, drawingNamespaces, {});
}
