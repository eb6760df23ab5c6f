import { unlockList } from './messageService';
import type { Message } from './types';

test('fields of the wrong type are removed from a malicious meta', async () => {
  const trap = { toString: 0, valueOf: 0 };
  const meta = { fwd: trap, parts: trap, size: '9', thumb: trap, name: 'a.pdf', ofNextYear: trap };
  const [message] = await unlockList([{ body: '', meta } as unknown as Message]);
  expect(message!.meta).toEqual({ name: 'a.pdf', ofNextYear: trap });
});
