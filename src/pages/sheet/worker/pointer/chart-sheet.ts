// On a chart sheet, all that can be pressed is its chart, whose elements are chosen there.
import { chartInHand } from '#pages/sheet/objects/charts/chart-in-hand.ts';
import type { PointerAnswer, Tool } from './tool.ts';

export const chartSheet: Tool = ({ session }) => {
  if (!session.chart) return undefined;
  const object = chartInHand(session)?.id;
  const hover: PointerAnswer = { cursor: 'default' };
  return { hover, press: () => (object === undefined ? hover : { ...hover, object }) };
};
