// Puts a new diagram into a document: the parts that a frame names, and what stands in that frame.
import { attribute, attributeName, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { textOfBody } from '#shapes/text/type-text.ts';
import { type DiagramItem, setOutline } from '#smartart/data/outline.ts';
import { changeText } from '#smartart/data/stored-items.ts';
import { drawingNamespaces } from '#smartart/drawing/drawing-part.ts';
import { type DiagramLayout, diagramLayout } from '#smartart/gallery/layouts.ts';
import { diagramColors, diagramStyles } from '#smartart/gallery/looks.ts';
import { seededIds } from '#smartart/model/model-ids.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type EditSurroundings, reviseDiagram } from './change-diagram.ts';
import type { Draft } from './draft.ts';
import type { StoredDiagram } from './stored-diagram.ts';

export interface NewDiagram {
  readonly layoutId: string;
  /** Without them it shows where texts belong. */
  readonly items?: readonly NewItem[] | null | undefined;
}

interface NewItem extends DiagramItem {
  /** One of the part that gets the diagram, in place of a plain text: it keeps its looks and links. */
  readonly paragraph?: LosslessNode;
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
  const wanted: readonly NewItem[] = items ?? sampleItems(layout);
  const outline = wanted.map(({ level, text = null, type = null, paragraph }) => ({
    level,
    text: paragraph ? textOfBody(create('a:txBody', {}, [paragraph])) : text,
    type,
  }));
  const write = ({ items: stored }: Draft) => {
    setOutline(stored, outline);
    for (const [at, { item }] of stored.all().entries()) {
      const { paragraph } = wanted[at]!;
      if (paragraph) changeText(item, body => takeParagraph(body, carriedText(made, paragraph)));
    }
  };
  reviseDiagram(made, JSON.stringify(outline), write, surroundings);
  return create('a:graphic', { 'xmlns:a': drawingNamespaces.a }, [
    create('a:graphicData', { uri }, [
      create('dgm:relIds', { 'xmlns:dgm': uri, 'xmlns:r': drawingNamespaces.r, ...names }),
    ]),
  ]);
}

function takeParagraph(body: LosslessNode, paragraph: LosslessNode): void {
  const others = body.children.filter(each => typeof each !== 'string' && localName(each) !== 'p');
  body.children = [...others, paragraph];
}

/** How large the words are and where their lines begin, the layout says. */
function carriedText({ parts, owner, data }: StoredDiagram, paragraph: LosslessNode): LosslessNode {
  const copy = cloneTree(paragraph);
  removeChildren(copy, 'pPr');
  for (const look of ['rPr', 'endParaRPr'].flatMap(name => walk(copy, name))) removeAttribute(look, 'sz');
  const known = parts.relationships(owner);
  for (const link of ['hlinkClick', 'hlinkMouseOver'].flatMap(name => walk(copy, name))) {
    const name = attributeName(link, 'id');
    const found = known.find(({ id }) => id === attribute(link, 'id'));
    if (!found || !name) continue;
    const { external, type, target } = found;
    const id = external ? parts.relateOutside(data, type, target) : parts.relate(data, type, target);
    setAttribute(link, name, id);
  }
  return copy;
}

function emptyData(id: string, { id: layoutId, category }: DiagramLayout, language: string): string {
  const [style, colors] = [diagramStyles[0]!, diagramColors[0]!];
  const { dgm, a } = drawingNamespaces;
  const looks = `loTypeId="${layoutId}" loCatId="${category}" qsTypeId="${style.id}" qsCatId="${style.category}" csTypeId="${colors.id}" csCatId="${colors.category}" phldr="1"`;
  return `<dgm:dataModel xmlns:dgm="${dgm}" xmlns:a="${a}"><dgm:ptLst><dgm:pt modelId="${id}" type="doc"><dgm:prSet ${looks}/><dgm:spPr/><dgm:t><a:bodyPr/><a:lstStyle/><a:p><a:endParaRPr lang="${escapeXml(language)}"/></a:p></dgm:t></dgm:pt></dgm:ptLst><dgm:cxnLst/><dgm:bg/><dgm:whole/></dgm:dataModel>`;
}
