// The parts of a small diagram: two boxes beside each other, one inch wide and two high, each with its text inside.
import type { Parts } from '#test-support/office-file.ts';

const point = (id: number, type = 'node') =>
  `<dgm:pt modelId="{${id}}" type="${type}"><dgm:t><a:p><a:r><a:t>${id}</a:t></a:r></a:p></dgm:t></dgm:pt>`;
const place = (name: string, x: number, inset = 0) =>
  `<${name}><a:off x="${x + inset}" y="${inset}"/><a:ext cx="${914400 - 2 * inset}" cy="${1828800 - 2 * inset}"/></${name}>`;
const box = (id: number, x: number) =>
  `<dsp:sp modelId="{${id}}"><dsp:nvSpPr><dsp:cNvPr id="0" name=""/><dsp:cNvSpPr/></dsp:nvSpPr><dsp:spPr>${place('a:xfrm', x)}</dsp:spPr><dsp:txBody><a:bodyPr lIns="38100"/><a:p><a:r><a:rPr sz="2000"/><a:t>${id}</a:t></a:r></a:p></dsp:txBody>${place('dsp:txXfrm', x, 91440)}</dsp:sp>`;

/** Of the frame, in EMU. */
export const diagramSize = 1828800;

export const diagramDrawing = 'diagrams/drawing1.xml';

/** What stands in a frame: the owner names the data by `rId2` and the drawing by `rId3`. */
export const diagramGraphic =
  '<a:graphic xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/diagram"><dgm:relIds xmlns:dgm="d" r:dm="rId2"/></a:graphicData></a:graphic>';

/** `up` leads from the owner's folder to that of the document. */
export const diagramLinks = (up: '' | '../' = '../') =>
  ({
    rId2: ['diagramData', `${up}diagrams/data1.xml`],
    rId3: ['diagramDrawing', `${up}diagrams/drawing1.xml`],
  }) as const;

/** For a document that keeps its parts in `folder`, such as `word`. */
export const diagramParts = (folder: string): Parts => ({
  [`${folder}/diagrams/data1.xml`]: `<dgm:dataModel xmlns:dgm="d" xmlns:a="a"><dgm:ptLst>${point(0, 'doc')}${point(1)}${point(2)}</dgm:ptLst></dgm:dataModel>`,
  [`${folder}/${diagramDrawing}`]: `<dsp:drawing xmlns:dsp="s" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><dsp:spTree>${box(1, 0)}${box(2, 914400)}</dsp:spTree></dsp:drawing>`,
});

/** Each shape and each text as `x y width height` in hundredths of an inch. */
export const drawnPlaces = (drawing: string): string[] =>
  [...drawing.matchAll(/<a:off x="(-?\d+)" y="(-?\d+)"\/><a:ext cx="(\d+)" cy="(\d+)"\/>/g)].map(found =>
    found
      .slice(1)
      .map(each => Math.round(Number(each) / 9144))
      .join(' '),
  );
