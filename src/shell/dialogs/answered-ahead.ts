// Lets an automated check answer questions before they are asked; the others are shown as always.
import type { Dialogs } from '#shell/shell.ts';

export interface AheadAnswer {
  /** The label of the button to press. */
  readonly button?: string;
  /** What a file chooser answers; an empty list dismisses it. */
  readonly paths?: readonly string[];
}

/** Answers are used in order, each by the first question of its own kind. */
export function answeredAhead(dialogs: Dialogs, answers: AheadAnswer[]): Dialogs {
  const take = (fits: (answer: AheadAnswer) => boolean) => {
    const place = answers.findIndex(fits);
    return place < 0 ? undefined : answers.splice(place, 1)[0];
  };
  const takePaths = () => take(answer => answer.paths !== undefined)?.paths;
  return {
    async message(window, box) {
      const button = take(answer => box.buttons.includes(answer.button ?? ''))?.button;
      return button === undefined ? dialogs.message(window, box) : box.buttons.indexOf(button);
    },
    open: async (window, box) => takePaths() ?? dialogs.open(window, box),
    async save(window, box) {
      const paths = takePaths();
      return paths ? paths[0] : dialogs.save(window, box);
    },
  };
}
