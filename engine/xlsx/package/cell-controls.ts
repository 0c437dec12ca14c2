// Writes that a cell format shows a checkbox.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { WorkbookParts } from './workbook-parts.ts';

const namespace = 'http://schemas.microsoft.com/office/spreadsheetml/2022/featurepropertybag';
const relationship = 'http://schemas.microsoft.com/office/2022/11/relationships/FeaturePropertyBag';
const contentType = 'application/vnd.ms-excel.featurepropertybag+xml';
const extensionUri = '{C7286773-470A-42A8-94C5-96B5CB345126}';
/**
 * Bags refer to each other by their place in this list, counted from 0: XFControls points to 0,
 * the Checkbox, XFComplement to 1, and the mapped list in XFComplements to 2. Changing the order
 * of the bags would break these references.
 */
const bagsOfCheckboxes = `<FeaturePropertyBags xmlns="${namespace}"><bag type="Checkbox"/><bag type="XFControls"><bagId k="CellControl">0</bagId></bag><bag type="XFComplement"><bagId k="XFControls">1</bagId></bag><bag type="XFComplements" extRef="XFComplementsMapperExtRef"><a k="MappedFeaturePropertyBags"><bagId>2</bagId></a></bag></FeaturePropertyBags>`;

const isExtension = (node: LosslessNode) => attribute(node, 'uri') === extensionUri;

/** Gives the format a checkbox, or takes it away. */
export function writeCheckbox(
  parts: WorkbookParts,
  workbookPart: string,
  xf: LosslessNode,
  on: boolean,
): void {
  const list = elements(xf).find(({ name }) => name.endsWith('extLst'));
  // An earlier checkbox entry is left out even when one is wanted, so a second call doesn't add
  // another. Extensions with other uris stay.
  const others = elements(list).filter(each => !isExtension(each));
  const at = list ? xf.children.indexOf(list) : xf.children.length;
  // The number is asked for only when the checkbox is wanted, so taking one away adds no part or
  // bag.
  const extension =
    on &&
    create(sameNamespace(xf, 'ext'), { uri: extensionUri, 'xmlns:xfpb': namespace }, [
      create('xfpb:xfComplement', { i: checkboxNumber(parts, workbookPart) }),
    ]);
  const entries = extension ? [...others, extension] : others;
  // With no entries left, nothing takes the old list's place, so no empty extLst stays behind.
  xf.children.splice(
    at,
    list ? 1 : 0,
    ...(entries.length > 0 ? [create(sameNamespace(xf, 'extLst'), {}, entries)] : []),
  );
}

/** The number by which formats name a checkbox; the part that lists it is made when it is missing. */
function checkboxNumber(parts: WorkbookParts, workbookPart: string): number {
  const stored = parts.related(workbookPart, 'FeaturePropertyBag');
  if (!stored) {
    const part = parts.add('xl/featurePropertyBag/featurePropertyBag.xml', bagsOfCheckboxes, contentType);
    parts.relate(workbookPart, relationship, part);
    // The new part maps a single complement, which stands at place 0.
    return 0;
  }
  const root = parts.root(stored);
  const bags = elements(root);
  // Gives the place of a matching bag, or of one added at the end. A new bag goes into both the
  // tree and the array, so that later lookups count it too.
  const place = (type: string, content?: string) => {
    const known = bags.findIndex(
      bag => attribute(bag, 'type') === type && (content === undefined || textContent(bag) === content),
    );
    if (known >= 0) return known;
    const made = parseElement(`<bag type="${type}"/>`);
    root.children.push(made);
    return bags.push(made) - 1;
  };
  const refer = (type: string, key: string, to: number) => {
    const at = place(type, String(to));
    // Only a bag that was just made is empty; one that was found already holds this reference.
    if (bags[at].children.length === 0)
      bags[at].children.push(create('bagId', { k: key }, [escapeText(String(to))]));
    return at;
  };
  // The innermost call runs first, since each bag needs the place of the one it names. If only a
  // Checkbox bag exists at 0, XFControls is made at 1 and XFComplement at 2, so the result is 2.
  const complement = refer(
    'XFComplement',
    'XFControls',
    refer('XFControls', 'CellControl', place('Checkbox')),
  );
  const list = bags[place('XFComplements')];
  let entries = elements(list).find(({ name }) => name === 'a');
  if (!entries) {
    entries = create('a', { k: 'MappedFeaturePropertyBags' });
    setAttribute(list, 'extRef', 'XFComplementsMapperExtRef');
    list.children.push(entries);
  }
  // Formats give the place within this mapped list, not that of the bag: if the list holds 2 and
  // 5, complement 5 has the number 1.
  const known = elements(entries).findIndex(each => textContent(each) === String(complement));
  if (known >= 0) return known;
  entries.children.push(create('bagId', {}, [escapeText(String(complement))]));
  return elements(entries).length - 1;
}
