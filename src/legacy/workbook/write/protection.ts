// What people may do on a protected sheet.
import { u16, u32 } from '#legacy/shared/bytes.ts';
import { attributes } from '#legacy/shared/markup.ts';
import type { PartRecords } from '#legacy/workbook/read/sheet-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';

/** By their bits in the record of allowed actions. */
const actions: readonly (readonly [bit: number, name: string])[] = [
  [2, 'formatCells'],
  [3, 'formatColumns'],
  [4, 'formatRows'],
  [5, 'insertColumns'],
  [6, 'insertRows'],
  [7, 'insertHyperlinks'],
  [8, 'deleteColumns'],
  [9, 'deleteRows'],
  [11, 'sort'],
  [12, 'autoFilter'],
  [13, 'pivotTables'],
];
const selectLocked = 10;
const selectUnlocked = 14;
/** Cells can be selected, and nothing else is allowed. */
const usuallyAllowed = 0x4400;
const protectionFeature = 2;

/** A short hash of a password as files store it; nothing where there is none. */
const passwordHash = (hash: number): string | undefined =>
  hash === 0 ? undefined : hash.toString(16).toUpperCase().padStart(4, '0');

export function sheetProtection(sheet: PartRecords): string {
  const isOn = (type: number) => {
    const data = sheet.data(type);
    return data !== undefined && data.length >= 2 && u16(data, 0) !== 0;
  };
  if (!isOn(sheetRecord.protect)) return '';
  const feature = sheet
    .all(sheetRecord.features)
    .find(({ data }) => data.length >= 23 && u16(data, 12) === protectionFeature);
  const allowed = feature ? u32(feature.data, 19) : usuallyAllowed;
  const isAllowed = (bit: number) => ((allowed >>> bit) & 1) === 1;
  const password = sheet.data(sheetRecord.password);
  // Selecting is allowed unless the sheet says otherwise; everything else is locked.
  const values = attributes({
    password: password && passwordHash(u16(password, 0)),
    sheet: true,
    objects: isOn(sheetRecord.protectObjects),
    scenarios: isOn(sheetRecord.protectScenarios),
    ...Object.fromEntries(actions.map(([bit, name]) => [name, isAllowed(bit) ? 0 : undefined])),
    selectLockedCells: !isAllowed(selectLocked),
    selectUnlockedCells: !isAllowed(selectUnlocked),
  });
  return `<sheetProtection${values}/>`;
}
