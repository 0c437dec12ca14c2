/*
 * Checks that readLinks takes addresses from the property stream, by position, for links that have
 * none of their own. The helpers build both inputs as bytes: one makes link records, the other a
 * property set with six values for each link. The test compares the entries in order, first with
 * equal counts, then with too few noted links or no properties.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { atom, holder } from '#test-support/documents/old-presentation.ts';
import { long, word } from '#test-support/documents/old-word-file.ts';
import { propertyStream } from '#test-support/documents/property-stream.ts';
import { readLinks } from './links.ts';
import { records } from './records.ts';

const codes = (text: string) => [...text].flatMap(letter => word(letter.charCodeAt(0)));
/**
 * Without an address there is no string record, so readLinks finds both texts empty.
 */
const listed = (id: number, address?: string) =>
  holder(0xfd7, 0, atom(0xfd3, 0, long(id)), ...(address ? [atom(0xfba, 1, codes(address))] : []));

/** A text with the zero behind it, filled up to four bytes. */
const text = (value: string) => [
  ...long(31),
  ...long(value.length + 1),
  ...codes(value.padEnd((value.length | 1) + 1, '\0')),
];

/** The property that has all links of a file in their order. */
function noted(...links: readonly (readonly [address: string, location: string])[]): Uint8Array {
  // A type other than 31, so linksIn passes over these eight bytes.
  const number = [...long(3), ...long(7)];
  const values = links.flatMap(texts => [number, number, number, number, ...texts.map(text)].flat());
  // The count is of values, not links: three links give 18.
  const data = [...long(links.length * 6), ...values];
  const name = [...Buffer.from('_PID_HLINKS\0')];
  return propertyStream(
    [],
    [
      [0, 0, ...long(1), ...long(2), ...long(name.length), ...name],
      [2, 65, ...long(data.length), ...data],
    ],
  );
}

test('links that are mere numbers lead where a property of the file says, by their order', () => {
  const links = (properties?: Uint8Array) => [
    ...readLinks(
      records(holder(0x409, 0, listed(8), listed(5, 'http://own.example'), listed(9))),
      properties,
    ),
  ];
  const own = [5, { address: 'http://own.example', location: '' }];
  const nowhere = { address: '', location: '' };
  const mail = ['mailto:ann@a.example', ''] as const;
  const place = ['http://b.example', 'top'] as const;
  // Link 5 keeps its own address, yet its noted entry must be there to hold the second place.
  assert.deepEqual(links(noted(mail, ['http://own.example', ''], place)), [
    [8, { address: mail[0], location: '' }],
    own,
    [9, { address: place[0], location: place[1] }],
  ]);
  // With one too few, nobody knows which is missing.
  for (const properties of [noted(mail, place), undefined])
    assert.deepEqual(links(properties), [[8, nowhere], own, [9, nowhere]]);
});
