// A text box that holds an equation and nothing else: it fits close around it.
import type { SlideTextRun } from '#drawing/model/text.ts';

export const boxAround = (run: SlideTextRun) =>
  ({
    shapeType: 'TEXT_BOX',
    autoSize: 'SHAPE_TO_FIT_TEXT',
    wordWrap: false,
    marginLeftPt: 0,
    marginRightPt: 0,
    marginTopPt: 0,
    marginBottomPt: 0,
    textLines: [{ text: run.text, level: 0, runs: [run] }],
  }) as const;
