// The shapes of a diagram have no ids on their slide: they get a row of numbers for each frame, far above others.
const firstOfAll = 1_500_000_000;
const perFrame = 1000;

export const firstMemberId = (frame: number): number => firstOfAll + frame * perFrame;

/** The frame whose shape has that id; nothing for other shapes. */
export const frameOfMember = (id: number): number | undefined =>
  id >= firstOfAll ? Math.floor((id - firstOfAll) / perFrame) : undefined;
