// The way of an entry into its cells: their rule judges it first, and workbooks that it names for the first time are read.
import type { PendingInput } from '#pages/shared/editor/pending-input.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import type { AfterEntry, EditedText } from '#pages/sheet/worker/actions/typing/typing.ts';

import { tr } from '#types/tr.ts';
import { type LinkedText, namesBooks } from './typed-links.ts';

/** What becomes of an entry that the cell's rule is for. */
export type Judgement = 'take' | 'change' | 'drop';

/** Into the active cell, into all that are selected, or as one formula for all of them. */
export type EntryForm = 'one' | 'all' | 'array';

export interface EntryWay {
  readonly client: SessionClient;
  readonly pending: PendingInput;
  judge(text: string): Promise<Judgement>;
  /** With the workbooks that a formula names for the first time; nothing when one isn't to be read. */
  withLinks(text: string): Promise<LinkedText | undefined>;
}

/** A busy worker may take its time to answer what was typed or pointed at. */
export const longestWaitMs = 30_000;

/**
 * Whether the entry is taken; else it is to be changed, or forgotten. `false` says that the person stopped what it made the
 * workbook calculate.
 */
export async function sendEntry(
  text: string,
  form: EntryForm,
  after: AfterEntry,
  edited: Omit<EditedText, 'links'>,
  way: EntryWay,
): Promise<boolean | 'change' | 'drop'> {
  const { client } = way;
  if (form === 'one')
    return onceJudged(text, way, ({ text: whole, links }) =>
      client.run('enter', whole, after, { ...edited, links }),
    );
  const linked = await way.withLinks(text);
  if (!linked) return 'change';
  const op = form === 'all' ? 'enter_in_all' : 'enter_array';
  await client.runLinked({ step: tr('Typing'), links: linked.links }, 'edit', { op, text: linked.text });
  await client.run('stopTyping');
  return true;
}

/** What is done next reaches the worker behind the entry, also where it has to be judged first. */
async function onceJudged(
  text: string,
  way: EntryWay,
  enter: (entry: LinkedText) => Promise<boolean>,
): Promise<boolean | 'change' | 'drop'> {
  const isChecked = way.client.state.state()?.checksEntries === true;
  if (!isChecked && !namesBooks(text)) return enter({ text, links: [] });
  let entered: Promise<boolean> | 'change' | 'drop' = 'change';
  const put = (answer: LinkedText | 'change' | 'drop') => {
    entered = typeof answer === 'object' ? enter(answer) : answer;
  };
  await way.pending.bring(judged(text, isChecked, way), put, longestWaitMs);
  return entered;
}

async function judged(
  text: string,
  isChecked: boolean,
  way: EntryWay,
): Promise<LinkedText | 'change' | 'drop'> {
  const judgement = isChecked ? await way.judge(text) : 'take';
  if (judgement !== 'take') return judgement;
  return (namesBooks(text) ? await way.withLinks(text) : { text, links: [] }) ?? 'change';
}
