// The signs that people look for most.
import type { Choice } from '#pages/shared/commands/ribbon.ts';

const signs = '€£¥©®™§¶†‡•…–—‹›«»°±×÷≠≈≤≥∞√∑∏∫∂∆µΩαβγδεθλπρστφχω½¼¾¹²³←↑→↓↔✓✗★☐☑';

export const symbolChoices: readonly Choice[] = [...signs].map(value => ({ value, label: value }));
