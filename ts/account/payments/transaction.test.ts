/*
 * Signs one fixed transaction and compares the encoded result byte for byte, then reads the nonce
 * back from it.
 */
import { expect, test } from 'vitest';
import { readNonce, signTransaction } from './transaction';

test('signTransaction returns the signature of the example in EIP-155', () => {
  const transaction = {
    nonce: 9n,
    gasPrice: 20_000_000_000n,
    gasLimit: 21_000n,
    to: `0x${'35'.repeat(20)}`,
    value: 10n ** 18n,
    data: '0x',
  };
  // Pass chain id 1 instead of the default: v is then 1 * 2 + 35 + 0 = 37, the 0x25 below.
  const { raw } = signTransaction(transaction, new Uint8Array(32).fill(0x46), 1n);
  expect(raw).toBe(
    [
      '0xf86c098504a817c800825208943535353535353535353535353535353535353535880de0b6b3a764000080',
      '25a028ef61340bd939bc2195fe537567866003e1a15d3c71ff63e1590620aa636276',
      'a067cbe9d8997f761aecb703304b3800ccf555c9f3dc64214b297fb1966a3b6d83',
    ].join(''),
  );
  expect(readNonce(raw)).toBe(9n);
});
