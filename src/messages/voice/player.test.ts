import { act, renderHook } from '@testing-library/react';
import type { AudioStatus } from 'expo-audio';
import * as voice from './player';

/** Stands for the system's audio player; a test reports on its behalf. */
class FakePlayer {
  playing = false;
  at = 0;
  rate = 1;
  removed = false;
  report: (status: Partial<AudioStatus>) => void = () => {};
  constructor(readonly uri: string) {
    players.push(this);
  }
  // The system may still tell what it had under way when the listener went.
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

test('what is late to be told of one note is not written to the next', () => {
  voice.playVoice('a', 'a.m4a', 1);
  const [a] = players;
  a!.report({ currentTime: 4, duration: 9 });
  voice.playVoice('b', 'b.m4a', 1.5);
  a!.report({ currentTime: 5, duration: 9 });
  a!.report({ didJustFinish: true });
  expect(state('a')).toEqual({ playing: false, time: 4, duration: 9 });
  expect(state('b')).toEqual({ playing: true, time: 0, duration: 0 });

  // The first goes on where it stood, and from its start once it was heard to the end.
  voice.playVoice('a', 'a.m4a', 1);
  const again = players.at(-1)!;
  expect([again.uri, again.at, players.filter((player) => !player.removed).length]).toEqual(['a.m4a', 4, 1]);
  again.report({ didJustFinish: true });
  expect([state('a'), again.removed]).toEqual([{ playing: false, time: 0, duration: 0 }, true]);
});

test('a note that cannot be played says so, and the next tap tries with a new player', () => {
  voice.playVoice('d', 'd.m4a', 1);
  const first = players.at(-1)!;
  first.report({ isLoaded: false, error: 'Playback error' });
  expect(state('d')).toMatchObject({ playing: false, isBroken: true });
  voice.playVoice('d', 'd.m4a', 1);
  expect([players.at(-1) === first, state('d').playing, !!state('d').isBroken]).toEqual([false, true, false]);
  voice.stopVoice('d');
});

test('one sound at a time, whoever makes it', () => {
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

test('a place chosen before the first play is where it starts; the note that plays is never forgotten', () => {
  voice.seekVoice('c', 7);
  voice.playVoice('c', 'c.m4a', 1);
  for (let n = 0; n < voice.MAX_VOICE_STATES + 5; n++) voice.seekVoice(`other ${n}`, 1);
  expect([players.at(-1)!.at, state('c')]).toEqual([7, { playing: true, time: 7, duration: 0 }]);
});
