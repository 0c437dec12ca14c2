// Fonts that are used for the first time get their entry in the document's font table, by which programs that lack
// them find others like them.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { mainPartRoot, writeMainPart } from './main-parts.ts';
import { prefixOfRoot } from './word-prefix.ts';

/** PANOSE numbers, character set, family, pitch, and the signature: four words for Unicode ranges, two for code pages. */
const FONTS: Readonly<Record<string, readonly [string, string, string, string, string]>> = {
  Arial: ['020B0604020202020204', '00', 'swiss', 'variable', 'E0002AFF C0007843 00000009 000001FF'],
  'Arial Black': ['020B0A04020102020204', '00', 'swiss', 'variable', '00000287 00000000 00000000 0000009F'],
  Calibri: ['020F0502020204030204', '00', 'swiss', 'variable', 'A00002EF 4000207B 00000000 0000009F'],
  'Calibri Light': ['020F0302020204030204', '00', 'swiss', 'variable', 'A00002EF 4000207B 00000000 0000019F'],
  Cambria: ['02040503050406030204', '00', 'roman', 'variable', 'A00002EF 4000004B 00000000 0000009F'],
  'Cambria Math': ['02040503050406030204', '00', 'roman', 'variable', 'E00002FF 420024FF 00000000 0000019F'],
  Century: ['02040604050505020304', '00', 'roman', 'variable', '00000287 00000000 00000000 0000009F'],
  'Courier New': ['02070309020205020404', '00', 'modern', 'fixed', 'E0002AFF C0007843 00000009 000001FF'],
  Georgia: ['02040502050405020303', '00', 'roman', 'variable', '00000287 00000000 00000000 0000009F'],
  Helvetica: ['020B0604020202020204', '00', 'swiss', 'variable', 'E0002EFF C0007843 00000009 000001FF'],
  'Palatino Linotype': [
    '02040502050505030304',
    '00',
    'roman',
    'variable',
    'E0000287 40000013 00000000 0000019F',
  ],
  'Segoe UI Symbol': [
    '020B0502040204020203',
    '00',
    'swiss',
    'variable',
    '800001E3 1200FFEF 00040000 00000001',
  ],
  Symbol: ['05050102010706020507', '02', 'roman', 'variable', '00000000 10000000 00000000 80000000'],
  Tahoma: ['020B0604030504040204', '00', 'swiss', 'variable', 'E1002EFF C000605B 00000029 000101FF'],
  'Times New Roman': [
    '02020603050405020304',
    '00',
    'roman',
    'variable',
    'E0002AFF C0007841 00000009 000001FF',
  ],
  Verdana: ['020B0604030504040204', '00', 'swiss', 'variable', '20000287 00000000 00000000 0000019F'],
  Webdings: ['05030102010509060703', '02', 'roman', 'variable', '00000000 10000000 00000000 80000000'],
  Wingdings: ['05000000000000000000', '02', 'auto', 'variable', '00000000 10000000 00000000 80000000'],
  'Wingdings 2': ['05020102010507070707', '02', 'roman', 'variable', '00000000 10000000 00000000 80000000'],
  'Wingdings 3': ['05040102010807070707', '02', 'roman', 'variable', '00000000 10000000 00000000 80000000'],
};

/** Does nothing for fonts that nobody knows, and for documents without a font table. */
export function listFont(edit: WordEdit, name: string): void {
  const known = Object.hasOwn(FONTS, name) ? FONTS[name] : undefined;
  const root = known && mainPartRoot(edit, 'fontTable');
  if (!root || elements(root, 'font').some(font => attribute(font, 'name') === name)) return;
  const [panose, charset, family, pitch, signature] = known;
  const prefix = prefixOfRoot(root);
  const named = (local: string) => `${prefix}:${local}`;
  const says = { panose1: panose, charset, family, pitch };
  const [usb0, usb1, usb2, csb0] = signature.split(' ') as [string, string, string, string];
  const signed = { usb0, usb1, usb2, usb3: '00000000', csb0, csb1: '00000000' };
  const font = create(named('font'), { [named('name')]: name }, [
    ...Object.entries(says).map(([local, val]) => create(named(local), { [named('val')]: val })),
    create(
      named('sig'),
      Object.fromEntries(Object.entries(signed).map(([key, value]) => [named(key), value])),
    ),
  ]);
  opened(writeMainPart(edit, 'fontTable')).children.push(font);
}
