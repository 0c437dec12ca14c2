// The person's settings, as all windows know them.
import { kestro } from '#bridge/kestro.ts';
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { Store } from '#pages/shared/store.ts';
import { IPC } from '#shared/channels.ts';
import { readSettings, type SettingId, type Settings } from '#shared/settings.ts';
import { decimalSign, lengthUnit, regionalUnit } from './lengths.ts';

/** Changes for all open documents at once. */
export const settings = new Store<Settings>(readSettings({}));
let asked: Promise<void> | undefined;

/** To be awaited before the first `setting`, or a length is read the first time. */
export function readySettings(): Promise<void> {
  asked ??= kestro()
    .request(IPC.settings, undefined)
    .then(current => followSettings(current));
  return asked;
}

/** For a page that learned them with its start. */
export function followSettings(current: Settings): void {
  asked = Promise.resolve();
  take(current);
  kestro().on(IPC.settingsChanged, take);
}

function take(next: Settings): void {
  settings.set(next);
  lengthUnit.set(next.lengthUnit ?? regionalUnit(region()));
  decimalSign.set(punctuationOf(region()).decimal === ',' ? ',' : '.');
}

export const setting = <Id extends SettingId>(id: Id): Settings[Id] => settings.state()[id];

/** A value of nothing or an empty text gives back the system's. */
export const changeSettings = (change: Partial<Settings>): Promise<void> =>
  kestro().request(IPC.changeSettings, change);

/** The name that documents keep beside the person's changes. */
export const userName = (): string => setting('userName') ?? '';

/** The region, as a BCP 47 tag, by which numbers and dates are written. */
export const region = (): string => setting('region') ?? navigator.language;
