// Whether a workbook shows what lies over its cells: pictures, shapes, charts and controls.
import { attr, child } from '#core/xml/node.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export const showsObjects = ({ package: source, part }: Pick<Workbook, 'package' | 'part'>): boolean =>
  attr(child(source.xml(part), 'workbookPr'), 'showObjects') !== 'none';
