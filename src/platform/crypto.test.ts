/*
 * Runs one set of checks against both implementations of `Crypto`, the browser's and the phone's,
 * inside Node. The phone's native library is replaced by Node's crypto module, so its code runs
 * without a device. Published vectors fix the exact output bytes, further tests cover refused
 * input, and a final pair checks that keys and signatures cross from one engine to the other and
 * that short scalars are padded. The mock must be in place before the phone's module loads.
 */
import { createECDH } from 'react-native-quick-crypto';
import { crypt as browser } from './crypto.web';
import type { Crypto } from './types';

// Node's crypto module has the same functions as the phone's native library, and both use OpenSSL.
jest.mock('react-native-quick-crypto', () => {
  // Jest moves this mock above the imports, so the factory loads Node's module itself instead of
  // using a variable from outside.
  const node = jest.requireActual<typeof import('node:crypto')>('node:crypto');
  // Node's crypto module doesn't export `Buffer`, but the phone's code imports it from the
  // library. `createECDH` becomes a mock that still calls the real function, so that one test can
  // replace a single result.
  return {
    ...node,
    Buffer,
    createECDH: jest.fn(node.createECDH),
    // Node passes an ArrayBuffer to the callback, while the phone's code reads `buffer` and
    // `byteOffset` of a Buffer.
    hkdf: (...[digest, key, salt, info, length, done]: Parameters<typeof node.hkdf>) =>
      node.hkdf(digest, key, salt, info, length, (error, result) => done(error, Buffer.from(result) as never)),
  };
});
/**
 * The extension selects the phone's file. Its own import of the native library still gets the mock
 * above.
 */
const { crypt: phone } = jest.requireActual<{ crypt: Crypto }>('./crypto.ts');

/**
 * The copy into a plain Uint8Array matters: `slice` of a Buffer shares memory, so the tests that
 * flip a bit in a slice would damage these constants.
 */
const hex = (text: string) => new Uint8Array(Buffer.from(text, 'hex'));
const text = (value: string) => new Uint8Array(Buffer.from(value));
const shown = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex');

const KEY = hex('feffe9928665731c6d6a8f9467308308feffe9928665731c6d6a8f9467308308');
const NONCE = hex('cafebabefacedbaddecaf888');
const ADDITIONAL_DATA = hex('feedfacedeadbeeffeedfacedeadbeefabaddad2');
const PLAIN = hex(
  'd9313225f88406e5a55909c5aff5269a86a7a9531534f7da2e4c303d8a318a721c3c0c95956809532fcf0e2449a6b525b16aedf5aa0de657ba637b39',
);
/**
 * The 60 bytes of ciphertext come first and the 16-byte tag last, 76 bytes in all. Both engines
 * must use this layout.
 */
const SEALED =
  '522dc1f099567d07f47f37a32a84427d643a8cdcbfe5c0c97598a2bd2555d1aa8cb08e48590dbb3da7b08b1056828838c5f61e6393ba7a0abcc9f66276fc6ece0f4e1768cddf8853bb2d551b';

// Test vectors of RFC 5903 (key agreement) and RFC 6979 (signatures).
const ALICE = {
  priv: hex('c88f01f510d9ac3f70a292daa2316de544e9aab8afe84049c62a9c57862d1433'),
  pub: hex(
    '04dad0b65394221cf9b051e1feca5787d098dfe637fc90b9ef945d0c37725811805271a0461cdb8252d61f1c456fa3e59ab1f45b33accf5f58389e0577b8990bb3',
  ),
};
const BOB_PUB = hex(
  '04d12dfb5289c8d4f81208b70270398c342296970a0bccb74c736fc7554494bf6356fbf3ca366cc23e8157854c13c58d6aac23f046ada30f8353e74f33039872ab',
);
const SIGNER = hex('c9afa9d845ba75166b5c215767b1d6934e50c3db36e89b127b8a622b120f6721');
const SIGNER_PUB = hex(
  '0460fed4ba255a9d31c961eb74c6356d68c049b8923b61fa6ce669622e60f29fb67903fe1008b8bc99a41ae9e95628bc64f2f1b20c2d7e9f5177a3c294d4462299',
);
/**
 * Two 32-byte numbers in a row, without DER. They sign the text "sample".
 */
const SIGNATURE = hex(
  'efd48b2aacb6a8fd1140dd9cd45e81d69d2c877b56aaf991c34d0ea84eaf3716f7cb1c942d657c41d436c7a1b6e29f65f3e900dbb9aff4064dc4ab2f843acda8',
);

/**
 * Each `run` receives the engine, so the same vector serves both. Signing isn't here, because a
 * signature usually contains fresh randomness; the tests below verify signatures instead.
 */
const KNOWN: [what: string, run: (crypt: Crypto) => Promise<Uint8Array>, expected: string][] = [
  ['SHA-256', (c) => c.sha256(text('abc')), 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad'],
  [
    'HKDF, RFC 5869 case 1',
    (c) => c.hkdf(new Uint8Array(22).fill(0x0b), hex('000102030405060708090a0b0c'), hex('f0f1f2f3f4f5f6f7f8f9'), 42),
    '3cb25f25faacd57a90434f64d0362f2a2d2d0a90cf1a5a4c5db02d56ecc4c5bf34007208d5b887185865',
  ],
  [
    'HKDF without salt and info, RFC 5869 case 3',
    (c) => c.hkdf(new Uint8Array(22).fill(0x0b), hex(''), hex(''), 42),
    '8da4e775a563c18f715f802a063c5a31b8a11f5c5ee1879ec3454e5f3c738d2d9d201395faa4b61a96c8',
  ],
  [
    'PBKDF2, RFC 7914',
    (c) => c.pbkdf2(text('Password'), text('NaCl'), 80_000, 64),
    '4ddcd8f60b98be21830cee5ef22701f9641a4418d04c0414aeff08876b34ab56a1d425a1225833549adb841b51c9b3176a272bdebba1d078478f62b397f33c8d',
  ],
  ['AES-256-GCM', (c) => c.seal(KEY, NONCE, PLAIN, ADDITIONAL_DATA), SEALED],
  ['AES-256-GCM opening', (c) => c.open(KEY, NONCE, hex(SEALED), ADDITIONAL_DATA), shown(PLAIN)],
  [
    'AES-256-GCM with a prepared key',
    async (c) => c.seal(await c.prepareKey(KEY), NONCE, PLAIN, ADDITIONAL_DATA),
    SEALED,
  ],
  [
    'AES-256-GCM opening with a prepared key',
    async (c) => c.open(await c.prepareKey(KEY), NONCE, hex(SEALED), ADDITIONAL_DATA),
    shown(PLAIN),
  ],
  [
    'AES-256-GCM of nothing',
    (c) => c.seal(new Uint8Array(32), new Uint8Array(12), hex('')),
    '530f8afbc74536b9a963b4f1c4cb738b',
  ],
  [
    'P-256 agreement',
    (c) => c.agree(ALICE, BOB_PUB),
    'd6840f6b42f6edafd13116e0e12565202fef8e9ece7dce03812464d04b9442de',
  ],
  ['P-256 public key', (c) => c.publicKeyOf(SIGNER), shown(SIGNER_PUB)],
];

const ENGINES: [string, Crypto][] = [
  ['the browser', browser],
  ['the phone', phone],
];

describe.each(ENGINES)('cryptography on %s', (_, crypt) => {
  test.each(KNOWN)('%s gives the published result', async (_what, run, expected) => {
    expect(shown(await run(crypt))).toBe(expected);
  });

  test('valid signatures are accepted and altered ones refused', async () => {
    const changed = SIGNATURE.slice();
    // Flips one bit: the byte 0xb6 becomes 0xb7.
    changed[5]! ^= 1;
    await expect(crypt.verify(SIGNER_PUB, SIGNATURE, text('sample'))).resolves.toBe(true);
    await expect(crypt.verify(SIGNER_PUB, SIGNATURE, text('simple'))).resolves.toBe(false);
    await expect(crypt.verify(SIGNER_PUB, changed, text('sample'))).resolves.toBe(false);
    // With 63 bytes the answer must still be `false` and not an exception.
    await expect(crypt.verify(SIGNER_PUB, SIGNATURE.subarray(1), text('sample'))).resolves.toBe(false);
  });

  test('altered, truncated or mismatched ciphertext does not decrypt', async () => {
    const sealed = hex(SEALED);
    const changed = sealed.slice();
    changed[0]! ^= 1;
    // In turn: a flipped bit in the ciphertext, a tag that lost its last byte, data shorter than a
    // tag, and missing additional data.
    for (const [data, also] of [
      [changed, ADDITIONAL_DATA],
      [sealed.subarray(0, -1), ADDITIONAL_DATA],
      [sealed.subarray(0, 10), ADDITIONAL_DATA],
      [sealed, undefined],
    ] as const) {
      // The engines reject with different errors, so this asks only for some error.
      await expect(crypt.open(KEY, NONCE, data, also)).rejects.toBeDefined();
    }
  });

  test('a point off the curve is refused', async () => {
    const off = BOB_PUB.slice();
    // The last byte belongs to the point's y. It changes from 0xab to 0xaa while x stays, so the
    // curve equation no longer holds.
    off[64]! ^= 1;
    await expect(crypt.agree(ALICE, off)).rejects.toBeDefined();
  });
});

test('key pairs made in the browser work on the phone, and vice versa', async () => {
  for (const [here, there] of [
    [browser, phone],
    [phone, browser],
  ] as const) {
    // The keys are random, so each run tests another pair.
    const mine = await here.newKeyPair();
    const theirs = await there.newKeyPair();
    // The private scalar has 32 bytes. The public point has 65: a format byte, then x and y.
    expect([mine.priv.length, mine.pub.length]).toEqual([32, 65]);
    // Each side combines its own private key with the other's public key, and both must reach the
    // same secret.
    expect(shown(await here.agree(mine, theirs.pub))).toBe(shown(await there.agree(theirs, mine.pub)));
    const signature = await here.sign(mine.priv, text('hello'));
    expect(signature).toHaveLength(64);
    await expect(there.verify(mine.pub, signature, text('hello'))).resolves.toBe(true);
  }
});

test('a private key with leading zeros keeps its 32 bytes', async () => {
  // Stands in for a key pair whose scalar came back with only two bytes. The public key is filler
  // that nothing checks.
  const short = { generateKeys: () => Buffer.alloc(65), getPrivateKey: () => Buffer.from([1, 2]) };
  // Only the next call gets this object, and `newKeyPair` calls `createECDH` once.
  jest.mocked(createECDH as (curve: string) => unknown).mockReturnValueOnce(short);
  expect(shown((await phone.newKeyPair()).priv)).toBe(`${'00'.repeat(30)}0102`);
});
