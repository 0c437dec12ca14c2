// What a form field holds, in the markup of today.
import { escapeXml } from '#core/xml/entities.ts';
import type { FormField } from '#legacy/word/read/form-fields.ts';
import { valued } from './markup.ts';

/** No state was set, and no entry chosen. */
const NONE = 25;
/**
 * Names are cut to this length before escaping, so that no entity is split.
 */
const mostName = 20;

/**
 * With nothing chosen, the default stands in: result 25 and default 2 give 2.
 */
const chosenEntry = ({ result, default: usual }: FormField): number => (result === NONE ? usual : result);

export function formFieldXml(form: FormField): string {
  const { type, name, result, entries, default: usual } = form;
  // Types other than 1 and 2 are written as text fields.
  const state = type === 1 ? checkBox() : type === 2 ? list() : '<w:textInput/>';
  return `<w:ffData><w:name w:val="${escapeXml(name.slice(0, mostName))}"/><w:enabled/><w:calcOnExit w:val="0"/>${state}</w:ffData>`;

  function checkBox(): string {
    // Left out when no state was set, so that the default alone decides; a list, in contrast, has
    // its result written in either case.
    const checked = result === NONE ? '' : valued('checked', Number(result === 1));
    return `<w:checkBox><w:sizeAuto/>${valued('default', Number(usual === 1))}${checked}</w:checkBox>`;
  }

  function list(): string {
    const all = entries.map(entry => valued('listEntry', entry)).join('');
    return `<w:ddList>${valued('result', chosenEntry(form))}${valued('default', usual)}${all}</w:ddList>`;
  }
}
