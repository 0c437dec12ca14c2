// The items of a diagram as an outline, and the data part that holds them.

import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { descendants, textContent, type XmlNode } from '#core/xml/node.ts';
import { type ContentPoint, isItem, readModel } from '#smartart/model/read-model.ts';
import { colorsId, quickStyleId } from './looks.ts';

export interface DiagramItem {
  /** 0 for the topmost; at most one deeper than the item before it. */
  readonly level: number;
  readonly text?: string | null;
  /** An assistant stands beside its manager. */
  readonly type?: 'node' | 'asst' | null;
}

/** In reading order; nothing for a part that holds none. */
export function diagramItems(data: XmlNode): readonly DiagramItem[] {
  const model = readModel(data);
  const below = (parent: ContentPoint): DiagramItem[] =>
    parent.line.filter(isItem).flatMap(point => [
      {
        level: point.depth - 1,
        text: descendants(point.stored, 'p')
          .map(paragraph => descendants(paragraph, 't').map(textContent).join(''))
          .join(' '),
        ...(point.type === 'asst' && { type: 'asst' as const }),
      },
      ...below(point),
    ]);
  return model ? below(model.document) : [];
}

interface DataOptions {
  readonly lang: string;
  readonly layoutId: string;
  readonly category: string;
  /** The relationship by which the host finds the drawing. */
  readonly drawing: string;
}

const namespaces =
  'xmlns:dgm="http://schemas.openxmlformats.org/drawingml/2006/diagram" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"';
const guid = () => `{${crypto.randomUUID().toUpperCase()}}`;

/** The data part of a diagram with these items. */
export function diagramData(items: readonly DiagramItem[], options: DataOptions): string {
  const { lang, layoutId, category, drawing } = options;
  const language = escapeXml(lang);
  const document = guid();
  const properties = `<dgm:prSet loTypeId="${escapeXml(layoutId)}" loCatId="${category}" qsTypeId="${quickStyleId}" qsCatId="simple" csTypeId="${colorsId}" csCatId="accent1" phldr="0"/>`;
  const body = (content: string) =>
    `<dgm:t><a:bodyPr/><a:lstStyle/><a:p>${content}<a:endParaRPr lang="${language}"/></a:p></dgm:t>`;
  const points = [`<dgm:pt modelId="${document}" type="doc">${properties}<dgm:spPr/>${body('')}</dgm:pt>`];
  const links: string[] = [];
  /** The most recent item of each level, the document above all of them. */
  const above = [{ id: document, members: 0 }];
  for (const { level, text, type } of items) {
    const depth = Math.min(level + 1, above.length);
    above.length = depth;
    const parent = above[depth - 1]!;
    const [id, link, before, after] = [guid(), guid(), guid(), guid()];
    const run = text ? `<a:r><a:rPr lang="${language}"/><a:t>${escapeText(text)}</a:t></a:r>` : '';
    const kind = type === 'asst' ? ' type="asst"' : '';
    points.push(
      `<dgm:pt modelId="${id}"${kind}><dgm:prSet${text ? '' : ' phldr="1"'}/><dgm:spPr/>${body(run)}</dgm:pt>`,
      ...[
        ['parTrans', before],
        ['sibTrans', after],
      ].map(
        ([of, each]) =>
          `<dgm:pt modelId="${each}" type="${of}" cxnId="${link}"><dgm:prSet/><dgm:spPr/>${body('')}</dgm:pt>`,
      ),
    );
    links.push(
      `<dgm:cxn modelId="${link}" srcId="${parent.id}" destId="${id}" srcOrd="${parent.members++}" destOrd="0" parTransId="${before}" sibTransId="${after}"/>`,
    );
    above.push({ id, members: 0 });
  }
  const extension = `<a:ext uri="http://schemas.microsoft.com/office/drawing/2008/diagram"><dsp:dataModelExt xmlns:dsp="http://schemas.microsoft.com/office/drawing/2008/diagram" relId="${drawing}" minVer="http://schemas.openxmlformats.org/drawingml/2006/diagram"/></a:ext>`;
  return `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<dgm:dataModel ${namespaces}><dgm:ptLst>${points.join('')}</dgm:ptLst><dgm:cxnLst>${links.join('')}</dgm:cxnLst><dgm:bg/><dgm:whole/><dgm:extLst>${extension}</dgm:extLst></dgm:dataModel>`;
}
