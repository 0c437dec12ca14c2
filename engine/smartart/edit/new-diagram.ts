// Puts a new diagram into a document: the parts that a frame names, and what stands in that frame.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { escapeXml } from '#core/xml/entities.ts';
import type { DiagramItem } from '#smartart/data/outline.ts';
import { drawingNamespaces } from '#smartart/drawing/drawing-part.ts';
import { type DiagramLayout, diagramLayout } from '#smartart/gallery/layouts.ts';
import { diagramColors, diagramStyles } from '#smartart/gallery/looks.ts';
import { seededIds } from '#smartart/model/model-ids.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { changeDiagram, type EditSurroundings } from './change-diagram.ts';

export interface NewDiagram {
  readonly layoutId: string;
  /** Without them it shows where texts belong. */
  readonly items?: readonly DiagramItem[] | null | undefined;
}

/** The items that a layout is offered with. */
const sampleItems = ({ samples }: DiagramLayout): readonly DiagramItem[] =>
  samples.map(level => (level === 'a' ? { level: 1, type: 'asst' } : { level }));

const types = 'application/vnd.openxmlformats-officedocument.drawingml';

/** The `a:graphic` of the frame; `owner` is the part that gets it. */
export function newDiagram(
  parts: StagedParts,
  owner: string,
  { layoutId, items }: NewDiagram,
  surroundings: EditSurroundings,
): LosslessNode {
  const layout = diagramLayout(layoutId);
  if (!layout) throw new UserFacingError(tr('SmartArt: no built-in layout {id}', { id: layoutId }));
  const [style, colors] = [diagramStyles[0]!, diagramColors[0]!];
  const folder = `${owner.slice(0, owner.indexOf('/'))}/diagrams`;
  const add = (stem: string, type: string, content: string) =>
    parts.add(`${folder}/${stem}1.xml`, content, `${types}.${type}+xml`);
  const language = surroundings.language ?? 'en-US';
  const id = seededIds(parts.freeName(`${folder}/data1.xml`))();
  const data = add('data', 'diagramData', emptyData(id, layout, language));
  const made = {
    parts,
    owner,
    data,
    layout: add('layout', 'diagramLayout', layout.definition),
    quickStyle: add('quickStyle', 'diagramStyle', style.definition),
    colors: add('colors', 'diagramColors', colors.definition),
  };
  const uri = drawingNamespaces.dgm;
  const names = {
    'r:dm': parts.relate(owner, 'diagramData', data),
    'r:lo': parts.relate(owner, 'diagramLayout', made.layout),
    'r:qs': parts.relate(owner, 'diagramQuickStyle', made.quickStyle),
    'r:cs': parts.relate(owner, 'diagramColors', made.colors),
  };
  changeDiagram(made, { do: 'items', items: items ?? sampleItems(layout) }, surroundings);
  return create('a:graphic', { 'xmlns:a': drawingNamespaces.a }, [
    create('a:graphicData', { uri }, [
      create('dgm:relIds', { 'xmlns:dgm': uri, 'xmlns:r': drawingNamespaces.r, ...names }),
    ]),
  ]);
}

function emptyData(id: string, { id: layoutId, category }: DiagramLayout, language: string): string {
  const [style, colors] = [diagramStyles[0]!, diagramColors[0]!];
  const { dgm, a } = drawingNamespaces;
  const looks = `loTypeId="${layoutId}" loCatId="${category}" qsTypeId="${style.id}" qsCatId="${style.category}" csTypeId="${colors.id}" csCatId="${colors.category}" phldr="1"`;
  return `<dgm:dataModel xmlns:dgm="${dgm}" xmlns:a="${a}"><dgm:ptLst><dgm:pt modelId="${id}" type="doc"><dgm:prSet ${looks}/><dgm:spPr/><dgm:t><a:bodyPr/><a:lstStyle/><a:p><a:endParaRPr lang="${escapeXml(language)}"/></a:p></dgm:t></dgm:pt></dgm:ptLst><dgm:cxnLst/><dgm:bg/><dgm:whole/></dgm:dataModel>`;
}
