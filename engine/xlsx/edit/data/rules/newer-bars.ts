// Data bars as newer programs know them: a second rule completes the one that all programs can read.
import { addToExtension } from '#xlsx/edit/markup/extension-lists.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import {
  elementChildren,
  type RawElement,
  rawChild,
  rawElement,
  sameNamespace,
  setChildren,
} from '#xlsx/raw-xml/element.ts';
import type { GraphicRule } from './new-rule.ts';

type Bar = Extract<GraphicRule, { kind: 'bar' }>;

const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
const formulas = 'http://schemas.microsoft.com/office/excel/2006/main';

/** Makes the rule that completes `rule`, and links both. */
export function completeBar(root: RawElement, rule: RawElement, ranges: readonly Range[], bar: Bar): void {
  const id = `{${crypto.randomUUID().toUpperCase()}}`;
  const link = rawElement(
    sameNamespace(rule, 'ext'),
    { 'xmlns:x14': newer, uri: '{B025F937-C7B1-47D3-B67F-A62EFF666E3E}' },
    [rawElement('x14:id', {}, [id])],
  );
  rule.children.push(rawElement(sameNamespace(rule, 'extLst'), {}, [link]));
  const look = rawElement('x14:dataBar', { minLength: 0, maxLength: 100 }, [
    rawElement('x14:negativeFillColor', { rgb: 'FFFF0000' }),
    rawElement('x14:axisColor', { rgb: 'FF000000' }),
  ]);
  const twin = rawElement('x14:cfRule', { type: 'dataBar', id }, [look]);
  writeNewerBar(twin, rule, bar);
  const places = rawElement('xm:sqref', {}, [ranges.map(rangeText).join(' ')]);
  addToExtension(root, 'conditionalFormattings', [
    rawElement('x14:conditionalFormatting', { 'xmlns:x14': newer, 'xmlns:xm': formulas }, [twin, places]),
  ]);
}

/** The completing rule begins and ends where the bar does, and says how it is filled. */
export function writeNewerBar(twin: RawElement, rule: RawElement, { stops, isSolid }: Bar): void {
  const look = rawChild(twin, 'dataBar');
  if (!look) return;
  if (isSolid) look.attrs.set('gradient', '0');
  else look.attrs.delete('gradient');
  const written = elementChildren(rawChild(rule, 'dataBar')).filter(each => each.attrs.has('type'));
  const made = stops.map(({ type }, at) => {
    const value = written[at]?.attrs.get('val');
    const name = type === 'auto' ? (at === 0 ? 'autoMin' : 'autoMax') : type;
    const content = value === undefined ? [] : [rawElement('xm:f', {}, [value])];
    return rawElement(sameNamespace(look, 'cfvo'), { type: name }, content);
  });
  setChildren(look, [...made, ...elementChildren(look).filter(each => !each.attrs.has('type'))]);
}
