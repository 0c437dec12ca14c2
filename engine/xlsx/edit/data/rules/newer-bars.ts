// Data bars as newer programs know them: a second rule completes the one that all programs can read.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { addToExtension } from '#xlsx/edit/markup/extension-lists.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import type { GraphicRule } from './new-rule.ts';

/**
 * The one kind of graphic rule that gets a second, completing rule here.
 */
type Bar = Extract<GraphicRule, { kind: 'bar' }>;

/**
 * Both namespaces are declared on the elements that use their prefixes, so the markup doesn't
 * depend on what the sheet's root declares.
 */
const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
const formulas = 'http://schemas.microsoft.com/office/excel/2006/main';

/** Makes the rule that completes `rule`, and links both. */
export function completeBar(
  root: LosslessNode,
  rule: LosslessNode,
  ranges: readonly Range[],
  bar: Bar,
): void {
  // The same id stands in the first rule's extension and on the twin; it is what ties the two
  // together.
  const id = newGuid();
  linkTwin(rule, id);
  // These colors have no `type`, by which `writeNewerBar` tells them from stops and keeps them.
  const look = create('x14:dataBar', { minLength: 0, maxLength: 100 }, [
    create('x14:negativeFillColor', { rgb: 'FFFF0000' }),
    create('x14:axisColor', { rgb: 'FF000000' }),
  ]);
  const twin = create('x14:cfRule', { type: 'dataBar', id }, [look]);
  // Reads the stops back from `rule`, so the rule's own bar must be complete by now.
  writeNewerBar(twin, rule, bar);
  const places = create('xm:sqref', {}, [escapeText(ranges.map(rangeText).join(' '))]);
  addToExtension(root, 'conditionalFormattings', [
    create('x14:conditionalFormatting', { 'xmlns:x14': newer, 'xmlns:xm': formulas }, [twin, places]),
  ]);
}

/** Names the rule that completes this one. */
export function linkTwin(rule: LosslessNode, id: string): void {
  // The id is the text of an element inside the rule's extension, not an attribute of the rule.
  const link = create(
    sameNamespace(rule, 'ext'),
    { 'xmlns:x14': newer, uri: '{B025F937-C7B1-47D3-B67F-A62EFF666E3E}' },
    [create('x14:id', {}, [escapeText(id)])],
  );
  rule.children.push(create(sameNamespace(rule, 'extLst'), {}, [link]));
}

/** The completing rule begins and ends where the bar does, and says how it is filled. */
export function writeNewerBar(twin: LosslessNode, rule: LosslessNode, { stops, isSolid }: Bar): void {
  const look = first(twin, 'dataBar');
  if (!look) return;
  setAttribute(look, 'gradient', isSolid ? '0' : undefined);
  // Stops have a type and the bar's color has none. What remains is in the order of `stops`, so
  // both can be paired by place.
  const written = elements(first(rule, 'dataBar')).filter(each => attribute(each, 'type') !== undefined);
  // Values come from the first rule, where typed formulas are already in their stored form. For
  // the stops `num` 10 and `auto`, the twin gets `num` with the formula 10, and `autoMax` without
  // any.
  const made = stops.map(({ type }, at) => {
    const value = attribute(written[at], 'val');
    const name = type === 'auto' ? (at === 0 ? 'autoMin' : 'autoMax') : type;
    const content = value === undefined ? [] : [create('xm:f', {}, [escapeText(value)])];
    return create(sameNamespace(look, 'cfvo'), { type: name }, content);
  });
  // The new stops replace the old ones and stand before the colors, which are kept.
  look.children = [...made, ...elements(look).filter(each => attribute(each, 'type') === undefined)];
}
