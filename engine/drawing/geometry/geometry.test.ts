/*
 * Checks shape geometry from guides to drawn commands, mostly on a box of 200 by 100, whose
 * unequal sides make a mix-up of width and height show. Definitions come from the preset table,
 * pass through SizedShape and are compared as SVG text, points or command letters. One test feeds
 * XML through readGeometry and unitPaths instead, and another builds an arc by hand.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import { readGeometry, unitPaths } from './custom-geometry.ts';
import { SizedShape, svgPath } from './outline-paths.ts';
import presets from './preset-shapes.data.json' with { type: 'json' };
import { presetShape } from './preset-shapes.ts';

const sized = (name: string, adjustments = {}) => new SizedShape(presetShape(name)!, 200, 100, adjustments);

test('every preset shape can be drawn, at its own adjustments and at extreme ones', () => {
  const names = Object.keys(presets);
  assert.equal(names.length, 187);
  for (const name of names) {
    for (const extreme of [undefined, 0, 100_000, -2_000_000]) {
      const { av } = presetShape(name)!;
      const adjustments =
        extreme === undefined ? {} : Object.fromEntries(av.map(([guide]) => [guide, extreme]));
      const shape = sized(name, adjustments);
      for (const path of shape.paths()) {
        // A guide without a value cuts its path off at the command that uses it, so a broken
        // formula shows here as too few commands.
        assert.ok(path.commands.length > 1, `${name} has an empty path`);
        assert.doesNotMatch(svgPath(path.commands), /NaN|Infinity/, name);
      }
      assert.ok(shape.textBox().right >= shape.textBox().left, name);
    }
  }
});

test('guides follow the adjust values that a file states', () => {
  const outline = (name: string, adjustments = {}) => svgPath(sized(name, adjustments).paths()[0]!.commands);
  assert.equal(outline('chevron'), 'M 0 0 L 150 0 L 200 50 L 150 100 L 0 100 L 50 50 Z');
  // The notch is as deep as the shorter side times adj / 100000: 100 * 0.2 = 20, and the tip
  // begins at 200 - 20 = 180.
  assert.equal(outline('chevron', { adj: 20_000 }), 'M 0 0 L 180 0 L 200 50 L 180 100 L 0 100 L 20 50 Z');
  // The arc of an ellipse ends where the standard's angles point, not where a circle's would.
  assert.match(outline('ellipse'), /^M 0 50 C .* 100 0 C .* 200 50 C .* 100 100 C .* 0 50 Z$/);
  assert.deepEqual(sized('ellipse').sites()[0], { x: 100, y: 0, angle: 270 });
});

test('a shape that was pressed flat keeps its whole outline', () => {
  // Curves are left out because a radius of 0 makes onCircle return angles unchanged, which can
  // alter the number of curves per arc.
  const straight = (width: number, height: number) =>
    Object.keys(presets).map(name =>
      new SizedShape(presetShape(name)!, width, height)
        .paths()
        .flatMap(path => path.commands.map(([letter]) => letter).filter(letter => letter !== 'C')),
    );
  assert.deepEqual(straight(200, 0), straight(200, 100));
});

test('the text of a pie stands within its circle', () => {
  const { left, top, right, bottom } = sized('pie').textBox();
  // The corners lie at 45 degrees on the ellipse: 100 - 100 * 0.707 = 29.3 and 50 - 50 * 0.707 =
  // 14.6.
  assert.deepEqual([left, top, right, bottom].map(Math.round), [29, 15, 171, 85]);
});

test('a drawn shape becomes paths in a unit box, whatever its own coordinates are', () => {
  const properties = parseXmlText(
    `<spPr><custGeom><gdLst><gd name="half" fmla="*/ 400 1 2"/></gdLst><pathLst><path w="400" h="100" fill="none">
    <moveTo><pt x="0" y="0"/></moveTo><lnTo><pt x="half" y="100"/></lnTo><lnTo><pt x="nowhere" y="0"/></lnTo>
    </path></pathLst></custGeom></spPr>`,
  );
  const geometry = readGeometry(properties, 952_500, 952_500, 9525);
  assert.equal(geometry.kind, 'custom');
  if (geometry.kind !== 'custom') return;
  // The guide gives 400 * 1 / 2 = 200, half the path's width of 400. No guide is called nowhere,
  // so the path stops before its second line.
  assert.deepEqual(unitPaths(geometry, 952_500, 952_500), ['[F:0]M 0 0 L 0.5 1']);
  assert.deepEqual([geometry.coordinateScaleX, geometry.coordinateScaleY], [4, 1]);
});

test('an arc goes round once at most, and ends where it says', () => {
  const arc = (sweep: number) => {
    const own = {
      ...presetShape('arc')!,
      paths: [[null, null, null, null, 'M', 0, 0, 'A', 50, 50, 0, sweep]],
    };
    return new SizedShape(own as never, 200, 100).paths()[0]!.commands;
  };
  // The long sweep shrinks to 5400000 + 21600000, or 450 degrees: five quarter curves after the M,
  // with the same end point as one quarter.
  const [once, often] = [arc(5_400_000), arc(5_400_000 + 1e6 * 21_600_000)];
  assert.ok(often.length <= 10, `${often.length} commands`);
  assert.deepEqual(
    often.at(-1)!.slice(-2).map(Number).map(Math.round),
    once.at(-1)!.slice(-2).map(Number).map(Math.round),
  );
});
