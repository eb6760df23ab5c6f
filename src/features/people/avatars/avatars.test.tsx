import { act, configure, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react';
import { supabase } from '@/foundation/backend/backend';
import { session } from '@/session/sessionState';
import { startSession } from '@/session/startUp';
import { signIn } from '../../../../tests/support/testApp';
import { network, signUp, TestPhone, until } from '../../../../tests/support/testPhone';
import { Avatar } from './Avatar';
import { type BadgeKind, useBadge } from './badges';

configure({ asyncUtilTimeout: 8000 });

async function addPictures(backend: typeof supabase, uid: string, count: number): Promise<string[]> {
  const paths = Array.from({ length: count }, () => `u/${uid}/${crypto.randomUUID()}.jpg`);
  const bucket = backend.storage.from('avatars');
  const answers = await Promise.all(
    paths.map((path) => bucket.upload(path, new Uint8Array([255, 216]), { contentType: 'image/jpeg' })),
  );
  expect(answers.filter(({ error }) => error)).toEqual([]);
  return paths;
}

/** Records the requests whose URL contains `part`. */
function listen(part: string, answer?: () => Response) {
  const heard: string[] = [];
  network.disturb((address) => {
    if (!address.includes(part)) return undefined;
    heard.push(address);
    return answer?.();
  });
  return heard;
}

afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('A long list loads its picture URLs in a few requests, and still has them after an offline restart', async () => {
  const phone = new TestPhone();
  const load = () => ({ faces: require('./avatarLinks') as typeof import('./avatarLinks') });
  const app = phone.start(load);
  const { id } = await signUp(app);
  const paths = await addPictures(app.backend.supabase, id, 101);
  const missing = `u/${id}/gone.jpg`;

  const calls = listen('/object/sign/');
  const [none, ...links] = await Promise.allSettled([missing, ...paths, paths[0]!].map(app.faces.freshAvatarUrl));
  expect(none!.status).toBe('rejected');
  const urls = links.map((link) => (link.status === 'fulfilled' ? link.value : null));
  expect(urls[0]).toBe(urls.at(-1));
  expect((await fetch(urls[100]!)).status).toBe(200);
  // Two batches, and one more try for the missing picture.
  expect(calls.filter((address) => !address.includes('token='))).toHaveLength(3);
  await until(() => phone.keyValue.getItem('ruzuvavi.avatarUrls'));

  network.setOnline(false);
  const { faces } = phone.start(load);
  await expect(faces.freshAvatarUrl(paths[0]!)).resolves.toBe(urls[0]);
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 23 * 3_600_000);
  await expect(faces.freshAvatarUrl(paths[0]!)).rejects.toThrow();
  expect(faces.knownAvatarUrl(paths[0]!)).toBeUndefined();
  expect(faces.displayAvatarUrl(paths[0]!)).toBe(urls[0]);
});

test('An avatar that was first shown offline, or whose picture failed to load, shows it once the network is back', async () => {
  const stop = startSession();
  await signIn();
  const [path] = await addPictures(supabase, session.get().user!.id, 1);
  const picture = () => document.querySelector('img');
  const setOnline = (online: boolean) => act(async () => network.setOnline(online));

  await setOnline(false);
  render(<Avatar id="1" name=" awa" path={path} />);
  await screen.findByText('A');
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
  expect(picture()).toBeNull();
  await setOnline(true);
  await waitFor(() => expect(picture()?.src).toContain(path));

  fireEvent.error(picture()!);
  await waitFor(() => expect(picture()).toBeNull());
  screen.getByText('A');
  await setOnline(false);
  await setOnline(true);
  await waitFor(() => expect(picture()?.src).toContain(path));
  stop();
});

test('Badges of a long list load in a few requests and stay visible while they reload', async () => {
  const ids = Array.from({ length: 201 }, () => crypto.randomUUID());
  const answer = (kind: BadgeKind) => () => Response.json(ids.slice(0, 200).map((user_id) => ({ user_id, kind })));
  const calls = listen('badges_get', answer('person'));
  const badges = renderHook(() => [...ids, '+237670000001'].map(useBadge)).result;
  await waitFor(() => expect(badges.current.filter((kind) => kind === 'person')).toHaveLength(200));
  await waitFor(() => expect(calls).toHaveLength(2));

  network.disturb((address) => (address.includes('badges_get') ? 'unsent' : undefined));
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 600_000);
  const comeBack = () => act(async () => network.setOnline(true));
  await comeBack();
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
  expect(badges.current[0]).toBe('person');
  listen('badges_get', answer('paid'));
  await act(async () => network.setOnline(false));
  await comeBack();
  await waitFor(() => expect(badges.current[0]).toBe('paid'));
  expect(badges.current.slice(-2)).toEqual([undefined, undefined]);
});

test('A revoked badge disappears from a list that stays open', async () => {
  jest.useFakeTimers();
  const id = crypto.randomUUID();
  const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
  // Simulates the delay of a real network.
  const answer = (rows: object[]) => () => {
    jest.setSystemTime(Date.now() + 200);
    return Response.json(rows);
  };
  listen('badges_get', answer([{ user_id: id, kind: 'paid' }]));
  const badge = renderHook(() => useBadge(id)).result;
  await waitFor(() => expect(badge.current).toBe('paid'));
  listen('badges_get', answer([]));
  await pass(9 * 60_000);
  expect(badge.current).toBe('paid');
  await pass(3 * 60_000);
  await waitFor(() => expect(badge.current).toBeUndefined());
});
