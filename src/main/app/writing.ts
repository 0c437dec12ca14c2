// How people write, as all windows share it: region, formula language, unit of lengths, lines under mistakes.
import type { Senders } from '#main/windows/send.ts';
import type { Writing } from '#shared/channels/writing.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages } from '#shell/shell.ts';
import type { SettingsFile } from './settings.ts';

export function installWriting(messages: Messages, senders: Senders, settings: SettingsFile): void {
  const current = (): Writing => {
    const { region, uiLocale, formulaLanguage, lengthUnit, marksMistakes } = settings.current;
    // Unset or empty texts leave their key out; `marksMistakes` is there even when false.
    return {
      ...(region && { region }),
      ...(uiLocale && { uiLocale }),
      ...(formulaLanguage && { formulaLanguage }),
      ...(lengthUnit && { lengthUnit }),
      marksMistakes,
    };
  };
  messages.answer(IPC.writing, current);
  messages.answer(IPC.setWriting, async next => {
    // All five are replaced together: a field that the page leaves out is cleared, not kept, and
    // mistakes are marked unless it says false.
    await settings.change({
      region: knownTag(next.region),
      uiLocale: knownTag(next.uiLocale),
      formulaLanguage: knownTag(next.formulaLanguage),
      lengthUnit: next.lengthUnit === 'cm' || next.lengthUnit === 'in' ? next.lengthUnit : undefined,
      marksMistakes: next.marksMistakes !== false,
    });
    // Sent after the file is written, and read back from the settings, so pages get the tags as
    // they were cleaned, not as they were typed.
    senders.send(IPC.writingChanged, current());
  });
}

/** Nothing for a text that is no language tag. */
function knownTag(tag: string | undefined): string | undefined {
  try {
    // Puts a tag in its usual form, "de-de" as "de-DE"; a malformed one throws.
    return tag ? Intl.getCanonicalLocales(tag)[0] : undefined;
  } catch {
    return undefined;
  }
}
