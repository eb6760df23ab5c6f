import { act, renderHook } from '@testing-library/react';
import type { AudioStatus } from 'expo-audio';
import type { Message } from '@/messaging/types';
import { files } from '@/platform/files';
import * as voice from './player';
import { useVoiceFile } from './useVoiceFile';

/** Stands in for the system's audio player. The tests send its status reports. */
class FakePlayer {
  playing = false;
  at = 0;
  rate = 1;
  removed = false;
  report: (status: Partial<AudioStatus>) => void = () => {};
  constructor(readonly uri: string) {
    players.push(this);
  }
  // The system may still deliver a report after the listener was removed.
  addListener(_: string, report: FakePlayer['report']) {
    this.report = (status) => act(() => report({ isLoaded: true, ...status }));
    return { remove() {} };
  }
  setPlaybackRate(rate: number) {
    this.rate = rate;
  }
  async seekTo(seconds: number) {
    this.at = seconds;
  }
  play() {
    this.playing = true;
  }
  pause() {
    this.playing = false;
  }
  remove() {
    this.removed = true;
  }
  release() {}
}
const players: FakePlayer[] = [];
const mockPlayer = (uri: string) => new FakePlayer(uri);
jest.mock('expo-audio', () => ({ createAudioPlayer: (uri: string) => mockPlayer(uri) }));

const state = (id: string) => {
  const { result, unmount } = renderHook(() => voice.useVoiceState(id));
  unmount();
  return result.current;
};

test('late status reports of one voice note do not change the next one', () => {
  voice.playVoice('a', 'a.m4a', 1);
  const [a] = players;
  a!.report({ currentTime: 4, duration: 9 });
  voice.playVoice('b', 'b.m4a', 1.5);
  a!.report({ currentTime: 5, duration: 9 });
  a!.report({ didJustFinish: true });
  expect(state('a')).toEqual({ playing: false, time: 4, duration: 9 });
  expect(state('b')).toEqual({ playing: true, time: 0, duration: 0 });

  // The first note continues where it was paused. Once played to its end, it starts over.
  voice.playVoice('a', 'a.m4a', 1);
  const again = players.at(-1)!;
  expect([again.uri, again.at, players.filter((player) => !player.removed).length]).toEqual(['a.m4a', 4, 1]);
  again.report({ didJustFinish: true });
  expect([state('a'), again.removed]).toEqual([{ playing: false, time: 0, duration: 0 }, true]);
});

test('a voice note that fails to play shows an error, and the next tap retries with a new player', () => {
  voice.playVoice('d', 'd.m4a', 1);
  const first = players.at(-1)!;
  first.report({ isLoaded: false, error: 'Playback error' });
  expect(state('d')).toMatchObject({ playing: false, isBroken: true });
  voice.playVoice('d', 'd.m4a', 1);
  expect([players.at(-1) === first, state('d').playing, !!state('d').isBroken]).toEqual([false, true, false]);
  voice.stopVoice('d');
});

test('a voice note whose file was deleted plays from another copy, and without one the bubble shows an error', async () => {
  const inCache = (...path: string[]) => files.join(files.cacheFolder, ...path);
  const [sent, received] = [inCache('sent.m4a'), inCache('e2e-media', 'note.m4a')];
  for (const uri of [sent, received]) await files.writeText(uri, 'sound');
  const { result, rerender } = renderHook(useVoiceFile, {
    initialProps: { localUri: sent, media_path: 'note' } as Message,
  });
  const get = () => act(() => result.current.get());
  expect(await get()).toMatchObject({ uri: sent });
  await files.remove(sent);
  expect(await get()).toMatchObject({ uri: received });

  rerender({ localUri: received } as Message);
  expect(await get()).toMatchObject({ uri: received });
  await files.remove(received);
  expect([await get(), result.current.problem]).toEqual([null, 'failed']);
});

test('only one sound plays at a time, whatever its source', () => {
  const stopFile = jest.fn();
  const stopOther = jest.fn();
  voice.playVoice('a', 'a.m4a', 1);
  voice.claimExternalAudio(stopFile);
  expect(state('a').playing).toBe(false);
  voice.claimExternalAudio(stopFile);
  expect(stopFile).not.toHaveBeenCalled();
  voice.claimExternalAudio(stopOther);
  voice.playVoice('a', 'a.m4a', 1);
  expect([stopFile.mock.calls.length, stopOther.mock.calls.length, state('a').playing]).toEqual([1, 1, true]);
  voice.stopVoice('a');
});

test('a sound that loads slowly starts only if the user still wants to hear it', () => {
  const [first, second] = [voice.askToPlay(), voice.askToPlay()];
  expect([first(), second()]).toEqual([false, true]);
  // The user leaves the chat, or records a voice note.
  for (const silence of [voice.pauseCurrentVoice, () => voice.claimExternalAudio(() => {})]) {
    const mayPlay = voice.askToPlay();
    silence();
    expect(mayPlay()).toBe(false);
  }
});

test('a voice note starts at the position chosen before, and keeps its state while it plays', () => {
  voice.seekVoice('c', 7);
  voice.playVoice('c', 'c.m4a', 1);
  for (let n = 0; n < voice.MAX_VOICE_STATES + 5; n++) voice.seekVoice(`other ${n}`, 1);
  expect([players.at(-1)!.at, state('c')]).toEqual([7, { playing: true, time: 7, duration: 0 }]);
});
