// The edits of tracked changes.
import { listOf } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  optionalBoolean,
  requireBoolean,
  requireString,
} from '#core/checks/value-checks.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import { tr } from '#types/tr.ts';
import { type ReviewAction, resolveAll, resolveSelected } from './accept-reject.ts';
import { switchSetting, trackChanges } from './track-setting.ts';

export const reviewKinds = {
  resolve_changes: kind<{
    readonly action: ReviewAction;
    readonly everywhere?: boolean;
    /** Only the changes that these people made. */
    readonly authors?: readonly string[];
  }>({
    fields: {
      action: oneOf('accept', 'reject'),
      everywhere: optionalBoolean,
      authors: optional(listOf(requireString)),
    },
    step: ({ action }) => (action === 'accept' ? tr('Accept') : tr('Reject')),
    command: ({ action, everywhere, authors }) =>
      (everywhere ? resolveAll : resolveSelected)(action, authors),
    repeats: true,
    help: 'Accepts or rejects tracked changes in the paragraphs, or “everywhere”.',
    anywhere: ({ everywhere = false }) => everywhere,
  }),
  track_changes: kind<{ readonly on: boolean }>({
    fields: { on: requireBoolean },
    step: () => tr('Track Changes'),
    command: ({ on }) => trackChanges(on),
    help: 'Changes are tracked from now on, or no longer.',
    anywhere: always,
  }),
  track_formatting: kind<{ readonly on: boolean }>({
    fields: { on: requireBoolean },
    step: () => tr('Track Formatting'),
    command: ({ on }) => switchSetting('doNotTrackFormatting', !on),
    anywhere: always,
    help: 'Says whether tracked changes are also those of looks.',
  }),
  track_moves: kind<{ readonly on: boolean }>({
    fields: { on: requireBoolean },
    step: () => tr('Track Moves'),
    command: ({ on }) => switchSetting('doNotTrackMoves', !on),
    anywhere: always,
    help: 'Says whether moved text is tracked as moved, or as deleted and written anew.',
  }),
};
