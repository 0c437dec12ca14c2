// How a content control shows the value that it is bound to.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { formatDateTime } from '#docx/edit/references/fields/date-picture.ts';

export type BoundControl =
  | { readonly kind: 'text' }
  /** Its checked sign, and the other one. */
  | { readonly kind: 'checkbox'; readonly glyphs: readonly [string, string] }
  | { readonly kind: 'list'; readonly items: readonly { readonly text: string; readonly value: string }[] }
  | { readonly kind: 'date'; readonly dateFormat: string; readonly locale: string };

/** Nothing for kinds that keep their own content, such as formatted text. */
export function boundControl(properties: LosslessNode): BoundControl | undefined {
  if (first(properties, 'text')) return { kind: 'text' };
  const box = first(properties, 'checkbox');
  const sign = (name: string, usual: string) =>
    String.fromCodePoint(Number.parseInt(valueIn(box, name) ?? usual, 16) || Number.parseInt(usual, 16));
  if (box)
    return { kind: 'checkbox', glyphs: [sign('checkedState', '2612'), sign('uncheckedState', '2610')] };
  const list = first(properties, 'dropDownList') ?? first(properties, 'comboBox');
  if (list) {
    const items = elements(list, 'listItem').map(item => {
      const value = attribute(item, 'value') ?? '';
      return { text: attribute(item, 'displayText') ?? value, value };
    });
    return { kind: 'list', items };
  }
  const date = first(properties, 'date');
  const dateFormat = valueIn(date, 'dateFormat');
  return dateFormat ? { kind: 'date', dateFormat, locale: valueIn(date, 'lid') ?? 'en-US' } : undefined;
}

/** The text for a stored value; nothing where the control keeps what it has. */
export function bindingDisplay(control: BoundControl, raw: string | undefined): string | undefined {
  if (!raw) return undefined;
  switch (control.kind) {
    case 'text':
      return raw;
    case 'checkbox':
      return control.glyphs[/^(?:true|1|on)$/i.test(raw.trim()) ? 0 : 1];
    case 'list':
      return control.items.find(item => item.value === raw)?.text;
    case 'date': {
      const said = /^(\d{4})-(\d\d)-(\d\d)(?:T(\d\d):(\d\d)(?::(\d\d))?)?/.exec(raw.trim());
      if (!said) return undefined;
      const [year, month, day, hours, minutes, seconds] = said.slice(1).map(part => Number(part ?? 0));
      const date = new Date(year!, month! - 1, day, hours, minutes, seconds);
      return formatDateTime(date, control.dateFormat, control.locale);
    }
  }
}

/** What the store is to hold for a control that shows `text`; nothing where it says so already, or nobody can tell. */
export function storedValue(
  control: BoundControl,
  text: string,
  properties: LosslessNode,
  stored: string,
): string | undefined {
  if (control.kind === 'text') return text;
  if (bindingDisplay(control, stored) === text) return undefined;
  switch (control.kind) {
    case 'checkbox': {
      const isChecked = text === control.glyphs[0];
      return /^[01]$/.test(stored) ? String(Number(isChecked)) : String(isChecked);
    }
    case 'list':
      return control.items.find(item => item.text === text)?.value ?? text;
    case 'date': {
      const date = first(properties, 'date');
      const day = attribute(date, 'fullDate')?.slice(0, 10);
      const form = valueIn(date, 'storeMappedDataAs') ?? 'dateTime';
      if (form === 'text') return text;
      return day && (form === 'date' ? day : `${day}T00:00:00`);
    }
  }
}
