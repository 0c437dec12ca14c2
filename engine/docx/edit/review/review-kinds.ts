// The edits of tracked changes.
import { listOf } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  optionalBoolean,
  requireBoolean,
  requireNonNegativeInteger,
  requireString,
} from '#core/checks/value-checks.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import { followReferences } from '#docx/edit/references/fields/follow-references.ts';
import { type ReviewAction, resolveAll, resolveSelected } from '#docx/edit/review/resolving/accept-reject.ts';
import { tr } from '#types/tr.ts';
import { switchSetting, trackChanges } from './track-setting.ts';

/**
 * Each entry ties the checks on an edit's fields to the command that they are handed to. The three
 * switches need a plain “on”, while resolving takes its optional fields to narrow down which
 * changes it reaches.
 */
export const reviewKinds = {
  resolve_changes: kind<{
    readonly action: ReviewAction;
    /**
     * Decides which other fields count: “alone” is read only with it, “inside” only without it.
     * “authors” counts both ways.
     */
    readonly everywhere?: boolean;
    /** Only the changes that these people made. */
    readonly authors?: readonly string[];
    /** With “everywhere”: nothing of what came, went or moved. */
    readonly alone?: 'looks';
    /** Of an equation: which of its changes, as a list of all changes counts them. */
    readonly inside?: readonly number[];
  }>({
    fields: {
      action: oneOf('accept', 'reject'),
      everywhere: optionalBoolean,
      authors: optional(listOf(requireString)),
      alone: optional(oneOf('looks')),
      inside: optional(listOf(requireNonNegativeInteger)),
    },
    // The field check lets only two actions through, so whatever isn't “accept” is “reject” here.
    step: ({ action }) => (action === 'accept' ? tr('Accept') : tr('Reject')),
    // A field that doesn't fit the chosen way is dropped silently: “inside” together with
    // “everywhere” has no effect, nor has “alone” without it.
    command: ({ action, everywhere, authors, alone, inside }) =>
      everywhere ? resolveAll(action, authors, alone) : resolveSelected(action, authors, inside),
    // Numbered paragraphs that are gone count no longer.
    follow: (_, before) => followReferences(before),
    repeats: true,
    help: 'Accepts or rejects tracked changes in the paragraphs, or “everywhere”.',
    // Left out, “everywhere” counts as false, just as the command takes it.
    anywhere: ({ everywhere = false }) => everywhere,
  }),
  track_changes: kind<{ readonly on: boolean }>({
    fields: { on: requireBoolean },
    step: () => tr('Track Changes'),
    // Unlike the two switches below, this one hands “on” over as it is.
    command: ({ on }) => trackChanges(on),
    staysOnUndo: true,
    help: 'Changes are tracked from now on, or no longer.',
    anywhere: always,
  }),
  track_formatting: kind<{ readonly on: boolean }>({
    fields: { on: requireBoolean },
    step: () => tr('Track Formatting'),
    // The setting is worded as a “do not”, so the value is turned round: “on: true” passes false.
    // Without the negation the switch would work backwards.
    command: ({ on }) => switchSetting('doNotTrackFormatting', !on),
    staysOnUndo: true,
    anywhere: always,
    help: 'Says whether tracked changes are also those of looks.',
  }),
  track_moves: kind<{ readonly on: boolean }>({
    fields: { on: requireBoolean },
    step: () => tr('Track Moves'),
    // Negated for the same reason: “on: false” passes true, and moves are then no longer tracked
    // as such.
    command: ({ on }) => switchSetting('doNotTrackMoves', !on),
    staysOnUndo: true,
    anywhere: always,
    help: 'Says whether moved text is tracked as moved, or as deleted and written anew.',
  }),
};
