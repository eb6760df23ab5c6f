import { createHookList } from './hookList';

test('Steps run in sequence in the order of the list, and a failed or hanging step does not stop the next', async () => {
  const warn = jest.spyOn(console, 'warn').mockImplementation();
  const list = createHookList<[uid: string]>(['keys', 'outbox', 'drafts']);
  const done: string[] = [];
  const wait = (name: string, ms: number) => () =>
    new Promise<void>((resolve) =>
      setTimeout(() => {
        done.push(name);
        resolve();
      }, ms),
    );
  list.add('later area', (uid) => done.push(`later area of ${uid}`));
  list.add('drafts', () => {
    throw new Error(`Bad token eyJhbGciOiJIUzI1NiIsInR5cCI6IkpXVCJ9 of +237650000001`);
  });
  list.add('outbox', wait('outbox', 20));
  list.add('keys', () => done.push('old keys'));
  list.add('keys', () => done.push('keys'));
  list.add('hangs', () => new Promise(() => {}), 10);
  list.add('removed', () => done.push('removed'))();
  list.add('last', () => done.push('last'));

  const running = list.run('u1');
  expect(done).toEqual(['keys']);
  expect(await running).toEqual(['drafts', 'hangs']);
  expect(done).toEqual(['keys', 'outbox', 'later area of u1', 'last']);

  const said = warn.mock.calls.flat().join(' ');
  expect(said).toContain('drafts');
  expect(said).not.toMatch(/eyJ|650000001/);
});
