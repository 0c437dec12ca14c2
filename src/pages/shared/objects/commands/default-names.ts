// What it is called to make the look of one object that of all new ones.
import type { DefaultKind } from '#shapes/format/object-defaults.ts';
import { tr } from '#types/tr.ts';

export const setDefaultNames: Readonly<Record<DefaultKind, string>> = {
  shape: tr('Set as Default Shape'),
  line: tr('Set as Default Line'),
  textBox: tr('Set as Default Text Box'),
};
