// Any character of any font, to be chosen from a grid.
import { Input, Select } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { symbolText } from '#drawing/text/symbol-characters.ts';
import { AskedDialog, type AskingView } from '#pages/shared/dialogs/asked-dialog.tsx';
import { OptionList } from '#pages/shared/dialogs/option-list.tsx';
import { fontFamilies } from '#pages/shared/pickers/font-families.ts';
import { displayFamilies } from '#painting/fonts/display-families.ts';
import { tr } from '#types/tr.ts';

/** Their signs stand where letters do. Few machines have these fonts, so others draw what looks the same. */
const symbolFonts = ['Symbol', 'Wingdings', 'Wingdings 2', 'Wingdings 3', 'Webdings'];
/**
 * The grid is drawn in this family while one of `symbolFonts` is chosen; `take` still gets the
 * name of the chosen font.
 */
const alikeFont = 'Arial';

/**
 * Both ends belong to a block. The chosen block is kept as its place in this list, and the labels
 * are also React keys, so each must be unique.
 */
const blocks: readonly (readonly [label: string, from: number, to: number])[] = [
  [tr('Latin'), 0x21, 0x17f],
  [tr('Greek'), 0x370, 0x3ff],
  [tr('Cyrillic'), 0x400, 0x4ff],
  [tr('Punctuation'), 0x2010, 0x205e],
  [tr('Currency Symbols'), 0x20a0, 0x20bf],
  [tr('Letterlike Symbols'), 0x2100, 0x218b],
  [tr('Arrows'), 0x2190, 0x21ff],
  [tr('Mathematical Operators'), 0x2200, 0x22ff],
  [tr('Boxes and Shapes'), 0x2500, 0x25ff],
  [tr('Miscellaneous Symbols'), 0x2600, 0x27bf],
];

/** As pages draw text in a font. A JSON string is also a CSS string. */
const familiesOf = (font: string) =>
  displayFamilies([font])
    .map(family => JSON.stringify(family))
    .join(', ');

/**
 * Leaves out controls, format characters, surrogates, private use, unassigned codes and
 * separators: in the Latin block, for example, U+007F to U+00A0 and U+00AD get no button.
 */
const isShown = (code: number) => /^[^\p{C}\p{Z}]$/u.test(String.fromCodePoint(code));

const codesBetween = (from: number, to: number): readonly number[] =>
  Array.from({ length: to - from + 1 }, (_, at) => from + at);

export interface ChosenSymbol {
  readonly text: string;
  /** That of the text where absent. */
  readonly font?: string;
}

/**
 * A click in the grid, an arrow key there or a typed code only changes `code`; nothing reaches
 * `take` until the dialog is agreed to.
 */
export function SymbolDialog({
  view,
  take,
  hasFonts = true,
}: {
  readonly view: AskingView;
  readonly take: (symbol: ChosenSymbol) => void;
  /** Whether a sign can have a font of its own. */
  readonly hasFonts?: boolean;
}) {
  const [font, setFont] = useState('');
  const [block, setBlock] = useState(0);
  // Starts at the euro sign, which is outside the first block: no button is selected then, and Tab
  // comes to the first one.
  const [code, setCode] = useState(0x20ac);
  const [installed, setInstalled] = useState<readonly string[]>([]);
  // The dialog is usable before the names arrive: until then, or when reading them fails, the list
  // offers only the normal text and `symbolFonts`.
  useEffect(() => {
    const list = async () => setInstalled((await fontFamilies()).map(({ value }) => value));
    if (hasFonts) void list().catch(console.error);
  }, [hasFonts]);
  const [, from, to] = blocks[block]!;
  const hasOwnSigns = symbolFonts.includes(font);
  // In a symbol font the codes are places in that font, so they aren't filtered by what Unicode
  // says of them.
  const codes = hasOwnSigns ? codesBetween(0x21, 0xff) : codesBetween(from, to).filter(isShown);
  // Signs of a symbol font go out in the private use area: 0x41 becomes U+F041. Without a chosen
  // font, `font` is left out altogether.
  const choose = (chosen: number) =>
    take({ text: String.fromCodePoint(hasOwnSigns ? 0xf000 + chosen : chosen), ...(font && { font }) });
  const shownAs = (each: number) => {
    const letter = String.fromCodePoint(each);
    return hasOwnSigns ? (symbolText(letter, font) ?? letter) : letter;
  };
  return (
    <AskedDialog view={view} title={tr('Symbol')} width={560} agree={() => choose(code)}>
      {hasFonts && (
        <Select
          aria-label={tr('Font')}
          value={font}
          onChange={(_, { value }) => {
            setFont(value);
            // A code from the blocks makes no sense here: the euro sign, 0x20AC, would go out as
            // 0x110AC.
            if (symbolFonts.includes(value)) setCode(0x21);
          }}
        >
          <option value="">{tr('(normal text)')}</option>
          {[...symbolFonts, ...installed.filter(each => !symbolFonts.includes(each))].map(each => (
            <option key={each}>{each}</option>
          ))}
        </Select>
      )}
      {!hasOwnSigns && (
        <Select
          aria-label={tr('Subset')}
          value={String(block)}
          onChange={(_, { value }) => setBlock(Number(value))}
        >
          {blocks.map(([label], at) => (
            <option key={label} value={at}>
              {label}
            </option>
          ))}
        </Select>
      )}
      <OptionList
        className="symbol-grid"
        aria-label={tr('Symbols')}
        style={{ fontFamily: font && familiesOf(hasOwnSigns ? alikeFont : font) }}
      >
        {codes.map(each => (
          <button
            key={each}
            type="button"
            role="option"
            aria-selected={each === code}
            title={`U+${each.toString(16).toUpperCase().padStart(4, '0')}`}
            onClick={() => setCode(each)}
          >
            {shownAs(each)}
          </button>
        ))}
      </OptionList>
      <Input
        aria-label={tr('Character code')}
        value={code.toString(16).toUpperCase().padStart(4, '0')}
        onChange={(_, { value }) => {
          const typed = Number.parseInt(value, 16);
          // An empty or unreadable entry gives NaN, fails both comparisons and leaves the code as
          // it was. Above 0x10FFFF, `String.fromCodePoint` would throw. Digits typed behind the
          // padded value shift it: 0041 and a 2 become 0412.
          if (typed > 0 && typed <= 0x10ffff) setCode(typed);
        }}
      />
    </AskedDialog>
  );
}
