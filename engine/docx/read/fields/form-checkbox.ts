// The checkboxes of older forms.
import { attrIfAny, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { isOn } from '#docx/read/markup.ts';

export interface FormCheckbox {
  /** Points; absent for a checkbox that isn't drawn. */
  readonly size?: number | 'auto';
  readonly checked: boolean;
}

/** The checkbox that a field's begin character carries. */
export function formCheckboxSpec(fldChar: XmlNode | undefined): FormCheckbox | undefined {
  const box = child(child(fldChar, 'ffData'), 'checkBox');
  if (box === undefined) return undefined;
  const checked = isOn(child(box, 'checked') ?? child(box, 'default'));
  const size = numberAttr(child(box, 'size'), 'val', 0);
  if (size > 0) return { size: size / 2, checked };
  return isOn(child(box, 'sizeAuto')) ? { size: 'auto', checked } : { checked };
}

/** The entry that a form's drop-down list shows; one without entries is blank. */
export function formDropDownText(fldChar: XmlNode | undefined): string | undefined {
  const list = child(child(fldChar, 'ffData'), 'ddList');
  if (!list) return undefined;
  const entries = list.children.filter(each => each.name === 'listEntry');
  const chosen = numberAttr(child(list, 'result') ?? child(list, 'default'), 'val', 0);
  return attrIfAny(entries[chosen] ?? entries[0], 'val') || '\u2002'.repeat(5);
}
