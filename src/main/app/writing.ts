// The region, the formula language and the unit of lengths that all windows share.
import type { Senders } from '#main/windows/send.ts';
import type { Writing } from '#shared/channels/writing.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages } from '#shell/shell.ts';
import type { SettingsFile } from './settings.ts';

export function installWriting(messages: Messages, senders: Senders, settings: SettingsFile): void {
  const current = (): Writing => {
    const { region, uiLocale, formulaLanguage, lengthUnit } = settings.current;
    return {
      ...(region && { region }),
      ...(uiLocale && { uiLocale }),
      ...(formulaLanguage && { formulaLanguage }),
      ...(lengthUnit && { lengthUnit }),
    };
  };
  messages.answer(IPC.writing, current);
  messages.answer(IPC.setWriting, async ({ region, uiLocale, formulaLanguage, lengthUnit }) => {
    await settings.change({
      region: knownTag(region),
      uiLocale: knownTag(uiLocale),
      formulaLanguage: knownTag(formulaLanguage),
      lengthUnit: lengthUnit === 'cm' || lengthUnit === 'in' ? lengthUnit : undefined,
    });
    senders.send(IPC.writingChanged, current());
  });
}

/** Nothing for a text that is no language tag. */
function knownTag(tag: string | undefined): string | undefined {
  try {
    return tag ? Intl.getCanonicalLocales(tag)[0] : undefined;
  } catch {
    return undefined;
  }
}
