// The signs that people look for most, and those that no one sees.
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { tr } from '#types/tr.ts';

const signs = '€£¥©®™§¶†‡•…–—‹›«»°±×÷≠≈≤≥∞√∑∏∫∂∆µΩαβγδεθλπρστφχω½¼¾¹²³←↑→↓↔✓✗★☐☑';

export const symbolChoices: readonly Choice[] = [...signs].map(value => ({ value, label: value }));

const special = (name: string, label: string, text: string, shortcut?: string) => ({
  id: `symbol.${name}`,
  label,
  text,
  ...(shortcut && { shortcut }),
});

/** Commands that insert a character each. */
export const specialCharacters = [
  special('nbsp', tr('Nonbreaking Space'), '\u00a0', 'Mod+Shift+Space'),
  special('hyphen', tr('Nonbreaking Hyphen'), '\u2011', 'Mod+Shift+_'),
  special('softHyphen', tr('Optional Hyphen'), '\u00ad'),
  special('emDash', tr('Em Dash'), '—'),
  special('enDash', tr('En Dash'), '–'),
];
