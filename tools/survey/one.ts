// Takes one document through the whole road, in a process of its own, and tells the parent after each step.

import { readFile } from 'node:fs/promises';
import { extname } from 'node:path';
import { IncorrectPasswordError } from '#core/encryption/errors.ts';
import { PartCrcError } from '#core/part/errors.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import { type Admission, unboundedAdmission } from '#main/documents/opening/admission.ts';
import { readContent } from '#main/documents/opening/read-document.ts';
import { PasswordRequiredError } from '#main/documents/passwords/plain-package.ts';
import { fileKindOf } from '#shared/documents/file-kind.ts';
import { cacheCount, checkedCaches } from '#tools/charts/checked-caches.ts';
import { UserFacingError } from '#types/errors.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { convertedFile, isOldKind, oldMeasures } from './old-file.ts';
import { changedEntries, type Journey } from './road.ts';
import { roads } from './roads.ts';
import type { Step, SurveyRow } from './row.ts';

/**
 * The presentation road's `holds` searches the text of all slides, so this has to be a word that
 * the surveyed documents don't contain by themselves.
 */
const word = 'Kestrelwort';
const file = process.argv[2] ?? '';
const kind = extname(file).slice(1).toLowerCase();
/**
 * Starts as 'timeout' and goes to the parent that way with the first `tell`, so a process that
 * ends while opening leaves this outcome behind.
 */
const row: SurveyRow = { file, kind, open: 'timeout', ms: {}, measures: {} };
/** Old files become newer ones on their way. */
let roadKind = kind;
/**
 * Set only for old files: the converted bytes, which then stand in for the original wherever the
 * road's own input is needed.
 */
let opened: Uint8Array | undefined;

/**
 * Names the step that is about to begin, with the results of those before it. The parent gets a
 * copy as of that moment, so later changes to `row` reach it only with another call. Started
 * without a parent's channel, it does nothing.
 */
const tell = (step: Step | 'end') => process.send?.({ step, row });
const reason = (error: unknown) =>
  error instanceof Error ? `${error.name}: ${error.message}` : String(error);

/**
 * Records the time of work that throws, too. The `await` in the return is needed: without it
 * `finally` would run as soon as the promise existed and note almost nothing.
 */
async function timed<Result>(name: keyof SurveyRow['ms'], work: () => Promise<Result>): Promise<Result> {
  const start = performance.now();
  try {
    return await work();
  } finally {
    row.ms[name] = Math.round(performance.now() - start);
  }
}

/** What a person is told in words, or asked for. */
const isRefusal = (error: unknown) =>
  error instanceof MalformedXmlError ||
  error instanceof PartCrcError ||
  error instanceof UserFacingError ||
  error instanceof PasswordRequiredError ||
  error instanceof IncorrectPasswordError;

/** Reading the disk doesn't count as opening. */
const alreadyRead = (bytes: Uint8Array): Admission => ({
  ...unboundedAdmission,
  readAdmittedFile: async () => ({ bytes, lease: { release() {}, modelReady() {} } }),
});

/**
 * Never throws for a document that can't be opened: the outcome goes into the row, and `undefined`
 * makes the caller skip all further steps.
 */
async function open(bytes: Uint8Array): Promise<Journey | undefined> {
  try {
    const journey = isOldKind(kind) ? await openOld(bytes) : await openNew(bytes);
    row.open = 'opened';
    return journey;
  } catch (error) {
    row.open = isRefusal(error) ? 'refused' : 'failed';
    row.message = reason(error);
    return undefined;
  }
}

async function openNew(bytes: Uint8Array): Promise<Journey> {
  // Loaded before the clock starts, so that importing the road's modules doesn't count as opening.
  const load = roads[kind];
  if (!load) throw new UserFacingError(`Files of the kind .${kind} are not opened yet`);
  const { road } = await load();
  return timed('open', async () => {
    const kind = fileKindOf(file, { original: true });
    const content = await readContent(
      { admission: alreadyRead(bytes), region: () => 'en-US' },
      kind,
      file,
      undefined,
    );
    return road(content.bytes, file);
  });
}

/**
 * Here only the conversion is timed, not the road that reads its result. `roadKind` and `opened`
 * are set before that road runs, because saving, editing and measuring go by them: a `doc` that
 * became `docx` is edited as `docx`.
 */
async function openOld(bytes: Uint8Array): Promise<Journey> {
  const made = await timed('open', async () => convertedFile(bytes, file));
  roadKind = made.kind;
  opened = made.bytes;
  const { road } = await roads[made.kind]!();
  return road(made.bytes, file);
}

async function show(journey: Journey) {
  row.show = 'timeout';
  try {
    row.pieces = await timed('show', () => journey.show());
    row.show = 'shown';
  } catch (error) {
    row.show = 'failed';
    row.message = reason(error);
  }
}

/**
 * Compares with the bytes that the road was given, which for an old file are the converted ones.
 * The comparison happens after the clock has stopped, and the message names five changed entries
 * at most.
 */
async function save(journey: Journey, bytes: Uint8Array) {
  row.saved = 'failed';
  try {
    const changed = changedEntries(bytes, await timed('save', () => journey.save()));
    row.saved = changed.length === 0 ? 'same' : 'changed';
    if (changed.length > 0) row.message = `changed by saving: ${changed.slice(0, 5).join(', ')}`;
  } catch (error) {
    row.message = reason(error);
  }
}

async function edit(journey: Journey) {
  if (!journey.edit) return;
  row.edited = 'failed';
  try {
    const edited = await journey.edit(word);
    // No place for the word is not a failure: without an outcome the row differs from one that
    // says 'lost'.
    if (!edited) {
      delete row.edited;
      return;
    }
    // A new journey has to read the edited bytes, since the first one may still show the document
    // as it was before. A road without `holds` ends as 'lost'.
    const { road } = await roads[roadKind]!();
    const again = await road(edited, file);
    row.edited = (await again.holds?.(word)) ? 'kept' : 'lost';
  } catch (error) {
    if (error instanceof UserFacingError) {
      // A protected document refuses the edit, as it should.
      delete row.edited;
      return;
    }
    row.message = reason(error);
  }
}

/** The agent's tools take no templates. */
async function editByAgent() {
  // Goes by the file's own extension, not by `roadKind`: `docm` passes, while `dotx` and an old
  // `doc` return here.
  if (!/^(?:doc|xls|ppt)[xm]$/.test(kind)) return;
  const { agentStep } = await import('./agent-step.ts');
  const { road } = await roads[kind]!();
  const { state, message } = await agentStep(file, word, road);
  if (state) row.agent = state;
  if (message && state !== 'kept') row.message = message;
}

/** What charts keep of their cells, beside what these hold. */
function chartMeasures(bytes: Uint8Array): SurveyRow['measures'] {
  // A chart that can't be read costs only this measure, and a second count of zero leaves it out
  // of the row.
  try {
    const chartCaches = cacheCount(checkedCaches(bytes));
    return chartCaches[1] > 0 ? { chartCaches } : {};
  } catch {
    return {};
  }
}

const bytes = new Uint8Array(await readFile(file));
tell('open');
const journey = await open(bytes);
if (journey) {
  tell('show');
  await show(journey);
  tell('save');
  await save(journey, opened ?? bytes);
  tell('edit');
  await edit(journey);
  tell('agent');
  await editByAgent();
  tell('measure');
  // Figures are extras: a rejected measurement becomes an empty object, so the row keeps what the
  // earlier steps found.
  Object.assign(row.measures, await journey.measure?.().catch(() => ({})), chartMeasures(opened ?? bytes));
  if (opened) {
    const found = await oldMeasures(bytes, opened, roadKind as OfficeKind, row.pieces ?? 0).catch(() => ({}));
    Object.assign(row.measures, found);
  }
}
const { maxRSS, userCPUTime } = process.resourceUsage();
// Node gives the peak in kilobytes and the processor time in microseconds. The latter is rounded
// to tenths of a second: 12,340,000 becomes 123, then 12.3.
row.peakMb = Math.round(maxRSS / 1024);
row.cpuSeconds = Math.round(userCPUTime / 1e5) / 10;
tell('end');
process.disconnect?.();
