// Writes that a cell format shows a checkbox.

import {
  elementChildren,
  type RawElement,
  rawElement,
  rawText,
  sameNamespace,
} from '#xlsx/raw-xml/element.ts';
import { parseFragment } from '#xlsx/raw-xml/parse.ts';
import type { WorkbookParts } from './workbook-parts.ts';

const namespace = 'http://schemas.microsoft.com/office/spreadsheetml/2022/featurepropertybag';
const relationship = 'http://schemas.microsoft.com/office/2022/11/relationships/FeaturePropertyBag';
const contentType = 'application/vnd.ms-excel.featurepropertybag+xml';
const extensionUri = '{C7286773-470A-42A8-94C5-96B5CB345126}';
const bagsOfCheckboxes = `<FeaturePropertyBags xmlns="${namespace}"><bag type="Checkbox"/><bag type="XFControls"><bagId k="CellControl">0</bagId></bag><bag type="XFComplement"><bagId k="XFControls">1</bagId></bag><bag type="XFComplements" extRef="XFComplementsMapperExtRef"><a k="MappedFeaturePropertyBags"><bagId>2</bagId></a></bag></FeaturePropertyBags>`;

const isExtension = (node: RawElement) => node.attrs.get('uri') === extensionUri;

/** Gives the format a checkbox, or takes it away. */
export function writeCheckbox(parts: WorkbookParts, workbookPart: string, xf: RawElement, on: boolean): void {
  const list = elementChildren(xf).find(({ name }) => name.endsWith('extLst'));
  const others = elementChildren(list).filter(each => !isExtension(each));
  const at = list ? xf.children.indexOf(list) : xf.children.length;
  const extension =
    on &&
    rawElement(sameNamespace(xf, 'ext'), { uri: extensionUri, 'xmlns:xfpb': namespace }, [
      rawElement('xfpb:xfComplement', { i: checkboxNumber(parts, workbookPart) }),
    ]);
  const entries = extension ? [...others, extension] : others;
  xf.children.splice(
    at,
    list ? 1 : 0,
    ...(entries.length > 0 ? [rawElement(sameNamespace(xf, 'extLst'), {}, entries)] : []),
  );
}

/** The number by which formats name a checkbox; the part that lists it is made when it is missing. */
function checkboxNumber(parts: WorkbookParts, workbookPart: string): number {
  const stored = parts.related(workbookPart, 'FeaturePropertyBag');
  if (!stored) {
    const part = parts.add('xl/featurePropertyBag/featurePropertyBag.xml', bagsOfCheckboxes, contentType);
    parts.relate(workbookPart, relationship, part);
    return 0;
  }
  const { root } = parts.tree(stored);
  const bags = elementChildren(root);
  const place = (type: string, content?: string) => {
    const known = bags.findIndex(
      bag => bag.attrs.get('type') === type && (content === undefined || rawText(bag) === content),
    );
    if (known >= 0) return known;
    const made = parseFragment(`<bag type="${type}"/>`);
    root.children.push(made);
    return bags.push(made) - 1;
  };
  const refer = (type: string, key: string, to: number) => {
    const at = place(type, String(to));
    if (bags[at].children.length === 0) bags[at].children.push(rawElement('bagId', { k: key }, [String(to)]));
    return at;
  };
  const complement = refer(
    'XFComplement',
    'XFControls',
    refer('XFControls', 'CellControl', place('Checkbox')),
  );
  const list = bags[place('XFComplements')];
  let entries = elementChildren(list).find(({ name }) => name === 'a');
  if (!entries) {
    entries = rawElement('a', { k: 'MappedFeaturePropertyBags' });
    list.attrs.set('extRef', 'XFComplementsMapperExtRef');
    list.children.push(entries);
  }
  const known = elementChildren(entries).findIndex(each => rawText(each) === String(complement));
  if (known >= 0) return known;
  entries.children.push(rawElement('bagId', {}, [String(complement)]));
  return elementChildren(entries).length - 1;
}
