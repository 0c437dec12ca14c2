/*
 * Checks numbering and list edits on small presentation and master texts built by the helpers
 * below. Edits are compared as whole strings, so a stray change to spacing or to a neighbouring
 * element fails too. The last test reads the written numbers back through `sourceRegistrationIds`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nextSourceNumericId } from '#pptx/stored/registration/numeric-ids.ts';
import {
  appendNativeSourceRegistration,
  removeNativeSourceRegistration,
  reorderNativeSourceRegistrations,
  sourceRegistrationIds,
  writeMissingRegistrationIds,
} from '#pptx/stored/registration/registration-list.ts';
import { slideNamespaces } from '#test-support/office-file.ts';

/**
 * Without `id` the attribute is left out, as the last test needs.
 */
const entry = (kind: string, rId: string, id?: number) =>
  `<p:sld${kind}Id${id ? ` id="${id}"` : ''} r:id="${rId}"/>`;
const presentation = (inner: string) =>
  `<p:presentation ${slideNamespaces}>${inner}<p:sldSz/></p:presentation>`;
const masters = (...entries: string[]) =>
  presentation(`<p:sldMasterIdLst>${entries.join(' ')}</p:sldMasterIdLst>`);
const master = (inner: string) =>
  `<p:sldMaster ${slideNamespaces}><p:cSld/>${inner}<p:txStyles/></p:sldMaster>`;

test('the next number follows the largest, and wraps to the smallest free one', () => {
  // An empty list starts one above the lowest number, and 7 is out of range, so it doesn't count.
  const cases: [number[], string][] = [
    [[], '2147483649'],
    [[2147483650, 7], '2147483651'],
    [[4294967295], '2147483648'],
    [[4294967295, 2147483648], '2147483649'],
  ];
  for (const [used, next] of cases) assert.equal(nextSourceNumericId(used), next);
});

test('entries are added, ordered and removed, and a list that is not clear is refused', () => {
  const [a, b] = [entry('Master', 'rId1', 2147483648), entry('Master', 'rId2', 2147483660)];
  // With no list yet, the new one goes in front of the first child, `p:sldSz`.
  assert.equal(appendNativeSourceRegistration(presentation(''), 'master', a), masters(a));
  // The replacement leaves a self-closing list, which has to be opened to take the entry.
  assert.equal(
    appendNativeSourceRegistration(masters(a).replace(`>${a}</p:sldMasterIdLst>`, '/>'), 'master', a),
    masters(a),
  );
  const layout = entry('Layout', 'rId1', 2147483649);
  // A layout list has to land before `p:txStyles`, not at the master's end.
  assert.equal(
    appendNativeSourceRegistration(master(''), 'layout', layout),
    master(`<p:sldLayoutIdLst>${layout}</p:sldLayoutIdLst>`),
  );
  assert.equal(reorderNativeSourceRegistrations(masters(a, b), 'master', ['rId2', 'rId1']), masters(b, a));
  assert.equal(removeNativeSourceRegistration(masters(a), 'master', 'rId1'), masters(''));
  assert.throws(
    () => reorderNativeSourceRegistrations(masters(a, b), 'master', ['rId1', 'rId1']),
    /exactly once/,
  );
  // The relationship ids differ but the number is shared, so even removing `rId1` is refused.
  const twice = masters(a, entry('Master', 'rId3', 2147483648));
  assert.throws(() => removeNativeSourceRegistration(twice, 'master', 'rId1'), /Ambiguous native master/);
  assert.throws(() => appendNativeSourceRegistration(master(''), 'master', a), /Missing native master/);
});

test('numbers that a file leaves out are written, master by master', () => {
  const layouts = master(
    `<p:sldLayoutIdLst>${entry('Layout', 'rId1')}${entry('Layout', 'rId2', 2147483700)}</p:sldLayoutIdLst>`,
  );
  const written = writeMissingRegistrationIds(
    masters(entry('Master', 'rId1'), entry('Master', 'rId2')),
    rId => (rId === 'rId1' ? layouts : undefined),
  );
  const all = [written.presentationXml, ...written.masters.values()];
  // Counting starts above 2147483700, the largest in use: the first master gets 701, its first
  // layout 702, the second master 703. The presentation's text is read first, hence this order.
  assert.deepEqual(sourceRegistrationIds(all), [2147483701, 2147483703, 2147483702, 2147483700]);
});
