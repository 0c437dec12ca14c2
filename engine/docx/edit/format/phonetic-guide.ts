// Small text above other text that tells how it is read.
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline, type InlineItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface PhoneticGuide {
  readonly text: string;
  /** In points; half the size of the text below it without one. */
  readonly size?: number;
  readonly align?: 'center' | 'distributeLetter' | 'distributeSpace' | 'left' | 'right';
}

/** Of text within one paragraph. An empty guide takes away those that the selection touches. */
export const setPhoneticGuide =
  ({ text, size, align = 'distributeSpace' }: PhoneticGuide): WordCommand =>
  edit => {
    const { document, range, prefix } = edit;
    const { start, end } = range;
    const node = edit.paragraph(start.paragraph);
    if (start.paragraph !== end.paragraph)
      throw new UserFacingError(tr('Select text of one paragraph first.'));
    if (text === '') {
      const kept = positioned(flattenInline(node)).flatMap((item): readonly InlineItem[] => {
        const ruby =
          item.end >= start.offset && item.start <= end.offset ? first(item.node, 'ruby') : undefined;
        if (!ruby) return [item];
        return elements(first(ruby, 'rubyBase')!).map(run => ({
          node: run,
          wrappers: item.wrappers,
          text: '',
        }));
      });
      rebuildInline(node, kept, edit.nextId);
      return undefined;
    }
    if (start.offset === end.offset) throw new UserFacingError(tr('Select the text first'));
    const items = positioned(
      splitItems(flattenInline(node), [start.offset, end.offset], prefix, edit.nextId),
    );
    const covered = items.filter(
      item => item.start >= start.offset && item.end <= end.offset && item.text !== '',
    );
    const isPlain = ({ node: run, atomic, wrappers }: InlineItem) =>
      hasLocalName(run, 'r') && !atomic && wrappers.length === 0;
    if (!covered.every(isPlain)) throw new UserFacingError(tr('Only plain text can have a phonetic guide.'));
    const run = paragraphModel(document, start.paragraph)?.runs.find(
      ({ source: { offset = 0 }, text: own }) => offset + own.length > start.offset,
    );
    const base = Math.round((run?.font.size ?? 11) * 2);
    const guide = Math.round((size ?? base / 4) * 2);
    const says = (name: string, val: string | number) =>
      create(`${prefix}:${name}`, { [`${prefix}:val`]: val });
    const properties = create(`${prefix}:rubyPr`, {}, [
      says('rubyAlign', align),
      says('hps', guide),
      says('hpsRaise', Math.max(0, (base - 2) & ~1)),
      says('hpsBaseText', base),
      says('lid', run?.language ?? document.model.defaultLanguage ?? 'en-US'),
    ]);
    const above = create(`${prefix}:r`, {}, [
      create(`${prefix}:rPr`, {}, [says('sz', guide)]),
      ...textNodes(prefix, text),
    ]);
    const ruby = create(`${prefix}:ruby`, {}, [
      properties,
      create(`${prefix}:rt`, {}, [above]),
      create(
        `${prefix}:rubyBase`,
        {},
        covered.map(item => cloneTree(item.node)),
      ),
    ]);
    const at = items.indexOf(covered[0]!);
    const rest = items.filter(item => !covered.includes(item));
    const written: InlineItem = { node: opened(create(`${prefix}:r`, {}, [ruby])), wrappers: [], text: '' };
    rebuildInline(node, [...rest.slice(0, at), written, ...rest.slice(at)], edit.nextId);
    return undefined;
  };
