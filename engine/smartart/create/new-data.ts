// The data part of a new diagram.
import { escapeXml } from '#core/xml/entities.ts';
import { type DiagramItem, documentPoint, withItems } from './diagram-items.ts';
import { colorsId, quickStyleId } from './looks.ts';

interface DataOptions {
  readonly lang: string;
  readonly layoutId: string;
  /**
   * Written unescaped, unlike `layoutId`, so it must be a plain word such as "list" or "process".
   */
  readonly category: string;
  /** The relationship by which the host finds the drawing. */
  readonly drawing: string;
}

/**
 * Serves both as the uri that marks the extension and as the namespace of the element in it.
 */
const drawings = 'http://schemas.microsoft.com/office/drawing/2008/diagram';

/**
 * Builds a complete model that holds only the document point, then leaves it to `withItems` to add
 * the items.
 */
export function diagramData(items: readonly DiagramItem[], options: DataOptions): string {
  const { lang, layoutId, category, drawing } = options;
  const diagrams = 'http://schemas.openxmlformats.org/drawingml/2006/diagram';
  const common = 'http://schemas.openxmlformats.org/drawingml/2006/main';
  // The style and color ids come from looks.ts, so a new diagram refers to the parts made there.
  const properties = `<dgm:prSet loTypeId="${escapeXml(layoutId)}" loCatId="${category}" qsTypeId="${quickStyleId}" qsCatId="simple" csTypeId="${colorsId}" csCatId="accent1" phldr="0"/>`;
  const extension = `<a:ext uri="${drawings}"><dsp:dataModelExt xmlns:dsp="${drawings}" relId="${drawing}" minVer="${diagrams}"/></a:ext>`;
  const empty = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<dgm:dataModel xmlns:dgm="${diagrams}" xmlns:a="${common}"><dgm:ptLst>${documentPoint(properties, lang)}</dgm:ptLst><dgm:cxnLst></dgm:cxnLst><dgm:bg/><dgm:whole/><dgm:extLst>${extension}</dgm:extLst></dgm:dataModel>`;
  return withItems(empty, items, { lang });
}
