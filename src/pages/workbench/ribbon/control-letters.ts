// The letters that lead to the controls of a ribbon tab, once Alt has led to the tab: a command has the same ones in all
// editors and at every width of the window, so that the hand can learn them.
import { createContext } from 'react';
import type { RibbonControl, RibbonGroup } from '#pages/shared/commands/ribbon.ts';

/** Those of the tab in front, by the keys of its controls and groups. */
export const ControlLetters = createContext<ReadonlyMap<string, string>>(new Map());

/**
 * By the ids of commands; menus are called by their first one. What changes the document at once has the two letters that
 * hands know from elsewhere: after one alone, the second would be typed into the document.
 */
const fixed: Readonly<Record<string, string>> = {
  'edit.paste': 'vp',
  'edit.cut': 'x',
  'edit.copy': 'cc',
  'edit.find': 'fd',
  'edit.replace': 'r',
  'format.paint': 'fp',
  'font.family': 'ff',
  'font.size': 'fs',
  'font.grow': 'fg',
  'font.shrink': 'fk',
  'font.color': 'fc',
  'font.highlight': 'i',
  'font.clear': 'e',
  'font.bold': '1',
  'font.italic': '2',
  'font.underline': '3',
  'font.strike': '4',
  'font.subscript': '5',
  'font.superscript': '6',
  'list.bullet': 'u',
  'list.number': 'n',
  'indent.less': 'ao',
  'indent.more': 'ai',
  'align.left': 'al',
  'align.center': 'ac',
  'align.right': 'ar',
  'align.justify': 'aj',
  'align.top': 'at',
  'align.middle': 'am',
  'align.bottom': 'ab',
  'align.wrap': 'w',
  'merge.center': 'mc',
  'cell.fill': 'h',
  'number.format': 'n',
  'number.percent': 'p',
  'number.comma': 'k',
  'number.more': '0',
  'number.fewer': '9',
  'formula.sum': 'us',
  'style.apply': 'l',
  'slide.new': 'sn',
  'slide.layout': 'sl',
  'slide.reset': 'sr',
  'shape.fill': 'sf',
  'shape.outline': 'so',
  'insert.shape': 'sh',
  'insert.picture': 'p',
  'insert.table': 't',
  'table.create': 't',
  'pivot.create': 'v',
  'insert.chart': 'c',
  'insert.link': 'i',
  'insert.textBox': 'x',
  'insert.symbol': 'u',
  'insert.equation': 'e',
  'insert.smartArt': 'm',
  'insert.icon': 'n',
  'break.page': 'b',
  'comment.new': 'c',
  'pane.comments': 'p',
  'pane.spelling': 's',
  'review.track': 'gg',
  'review.accept': 'a',
  'review.reject': 'j',
};

const signs = 'abcdefghijklmnopqrstuvwxyz0123456789';

/** What a control is called by, here and as a key of lists. */
export const controlKey = (control: RibbonControl): string =>
  'command' in control ? control.command : control.kind === 'menu' ? control.label : control.kind;

export const groupKey = (label: string): string => `group ${label}`;

const idOf = (control: RibbonControl): string =>
  control.kind === 'menu' ? (control.commands.find(Boolean) ?? control.label) : controlKey(control);

/**
 * By the key of each control, and by the label of each group, which leads to its controls where it is folded. Those
 * without letters of their own have Y and a letter of their id, groups Z and one of their label.
 */
export function lettersWithin(groups: readonly RibbonGroup[]): ReadonlyMap<string, string> {
  const taken = new Set<string>();
  const given = new Map<string, string>();
  const give = (key: string, first: string, word: string) => {
    const free = [...word.toLowerCase(), ...signs].find(
      sign => signs.includes(sign) && !taken.has(first + sign),
    );
    if (free === undefined) return;
    taken.add(first + free);
    given.set(key, first + free);
  };
  for (const { label, controls } of groups) {
    give(groupKey(label), 'z', label);
    for (const control of controls) {
      const [key, id] = [controlKey(control), idOf(control)];
      if (control.kind === 'break' || given.has(key)) continue;
      const own = fixed[id];
      if (own && !taken.has(own)) {
        taken.add(own);
        given.set(key, own);
      } else give(key, 'y', id.split('.').slice(1).join('') + id);
    }
  }
  return given;
}
