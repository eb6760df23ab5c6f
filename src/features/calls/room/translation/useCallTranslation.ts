/** Live translation in a call: a speaker's words are sent as text, which the phones of the others translate and read aloud. */
import { type RemoteParticipant, type Room, RoomEvent } from 'livekit-client';
import { useEffect, useMemo, useState } from 'react';
import { RuzuCall } from '@/foundation/phone/companion';
import { onData, sendData } from '../dataMessages';
import { useLatest } from '../useLatest';
import { type CaptionFrame, captionLock, type ReceivedFrame } from './captionFrames';
import { type CaptionEntry, stillShown, withCaption } from './captionList';
import { interpreterLang, interpreterTargets } from './languages';
import { useReadAloud } from './readAloud';
import { useOwnCaptions } from './useOwnCaptions';

const TOPIC = 'ruzu-captions';
const EXPIRY_MS = 3000;
/** The volume of speakers whose words are read aloud at the same time. */
const QUIET = 0.25;

interface Translating {
  mediaKey: string | null;
  lang: string;
  isConnected: boolean;
  callId: string | undefined;
  /** The user's microphone is on and the call isn't on hold. */
  isHeard: boolean;
}

export type CallTranslation = ReturnType<typeof useCallTranslation>;

const without = <K, V>(map: ReadonlyMap<K, V>, key: K): ReadonlyMap<K, V> =>
  map.has(key) ? new Map([...map].filter(([other]) => other !== key)) : map;

export function useCallTranslation(room: Room, { mediaKey, lang, isConnected, callId, isHeard }: Translating) {
  const [mine, setMine] = useState(false);
  /** Names of the people who turned translation on, by identity. */
  const [translating, setTranslating] = useState<ReadonlyMap<string, string>>(new Map());
  const [languages, setLanguages] = useState<ReadonlyMap<string, string>>(new Map());
  const [interpreted, setInterpreted] = useState<ReadonlySet<string>>(new Set());
  const [isDeclined, setDeclined] = useState(false);
  const [startedBy, setStartedBy] = useState<string | null>(null);
  const [captions, setCaptions] = useState<readonly CaptionEntry[]>([]);
  const [typing, setTyping] = useState<string | null>(null);
  const [readAloud, setReadAloud] = useState(false);
  const { isReading, read, stopReading } = useReadAloud(lang);
  const on = mine || (translating.size > 0 && !isDeclined);

  const lock = useMemo(() => captionLock(mediaKey), [mediaKey]);
  const send = (frame: CaptionFrame, to?: string) =>
    void lock.lock(frame).then(
      (data) => sendData(room, TOPIC, data, { to }),
      () => {},
    );
  const own = useOwnCaptions(room, {
    isOn: mine && isConnected,
    isHeard,
    isReading,
    lang,
    callId,
    targets: interpreterTargets(languages.values(), lang),
    send,
  });

  async function showCaption(entry: Omit<CaptionEntry, 'text' | 'same' | 'at'>, isTranslated: boolean, isOwn: boolean) {
    setTyping(null);
    let text = entry.original;
    let same = isOwn;
    if (!isTranslated && !isOwn) {
      // Text that can't be translated is shown in the original language.
      const translated = await RuzuCall.translate(text, lang, false).catch(() => null);
      same = translated === 'SAME';
      if (translated && !same) text = translated;
    }
    setCaptions((old) => withCaption(old, { ...entry, text, same, at: Date.now() }));
    return { text, same };
  }

  async function receive(frame: ReceivedFrame, { identity: who, name = '' }: RemoteParticipant) {
    if (frame.t === 'on' || frame.t === 'lang') {
      const { lang: theirs } = frame;
      if (typeof theirs === 'string') {
        setLanguages((old) => (old.get(who) === theirs ? old : new Map(old).set(who, theirs)));
        // The interpreter doesn't translate into the speaker's own language.
        const isReached = RuzuCall.canLiveCaption() || interpreterTargets([theirs], lang).length > 0;
        if (latest.current.isSpoken && !isReached) send({ t: 'off' }, who);
      }
    }
    if (frame.t === 'on') {
      setStartedBy(name);
      setTranslating((old) => new Map(old).set(who, name));
      setDeclined(false);
      setReadAloud(true);
      send({ t: 'lang', lang });
    } else if (frame.t === 'off') setTranslating((old) => without(old, who));
    const { text, n } = frame;
    if (!latest.current.on) return;
    if (frame.t === 'typing') setTyping(name);
    if (typeof text !== 'string') return;
    if (frame.t === 'itr' && frame.to === interpreterLang(lang)) {
      setInterpreted((old) => (old.has(who) ? old : new Set(old).add(who)));
      const entry = { id: `${who}-i${frame.to}-${n}`, who, name, original: text };
      const shown = await showCaption(entry, frame.to === lang || frame.final !== true, false);
      if (frame.final === true && latest.current.readAloud) read(shown.text);
    } else if (frame.t === 'cap') {
      const shown = await showCaption({ id: `${who}-${n}`, who, name, original: text }, false, frame.lang === lang);
      if (!shown.same && latest.current.readAloud) read(shown.text);
    }
  }

  /** Whether the others can expect the user's words. */
  const isSpoken = mine && !own.isImpossible;
  const latest = useLatest({ on, isSpoken, readAloud, lang, send, receive });

  useEffect(() => {
    const stop = onData(room, TOPIC, async ({ data, from }) => {
      const frame = await lock.open(data);
      if (frame) await latest.current.receive(frame, from);
    });
    const left = ({ identity }: RemoteParticipant) => {
      setLanguages((old) => without(old, identity));
      setTranslating((old) => without(old, identity));
    };
    const came = ({ identity }: RemoteParticipant) => {
      const { isSpoken, lang, send } = latest.current;
      if (isSpoken) send({ t: 'on', lang }, identity);
    };
    room.on(RoomEvent.ParticipantDisconnected, left).on(RoomEvent.ParticipantConnected, came);
    return () => {
      stop();
      room.off(RoomEvent.ParticipantDisconnected, left).off(RoomEvent.ParticipantConnected, came);
    };
  }, [room, lock, latest]);

  useEffect(() => {
    if (on && isConnected) latest.current.send({ t: 'lang', lang });
  }, [on, isConnected, lang, latest]);

  useEffect(() => {
    if (mine && own.isImpossible) latest.current.send({ t: 'off' });
  }, [mine, own.isImpossible, latest]);

  const isBusy = captions.length > 0 || typing !== null;
  useEffect(() => {
    if (!isBusy) return;
    const timer = setInterval(() => {
      setCaptions((old) => stillShown(old, Date.now()));
      setTyping(null);
    }, EXPIRY_MS);
    return () => clearInterval(timer);
  }, [isBusy]);

  const isQuiet = on && readAloud;
  useEffect(() => {
    if (!isQuiet || !interpreted.size) return;
    const turn = (volume: number) => {
      for (const identity of interpreted) room.remoteParticipants.get(identity)?.setVolume(volume);
    };
    // A speaker who rejoins starts at full volume.
    const quieten = () => turn(QUIET);
    quieten();
    room.on(RoomEvent.TrackSubscribed, quieten);
    return () => {
      room.off(RoomEvent.TrackSubscribed, quieten);
      turn(1);
    };
  }, [room, isQuiet, interpreted]);

  // biome-ignore lint/correctness/useExhaustiveDependencies(stopReading): it stops whatever is being read.
  useEffect(() => stopReading, []);

  function turnOff() {
    setDeclined(true);
    setReadAloud(false);
    stopReading();
    setCaptions([]);
  }

  return {
    on,
    mine,
    captions: on ? captions : [],
    typing: on ? typing : null,
    readAloud,
    setReadAloud,
    startedBy: mine ? null : startedBy,
    problem: mine ? own.problem : null,
    /** True while the interpreter service receives the user's voice. */
    cloud: mine && own.cloud === 'on',
    decline: turnOff,
    toggle() {
      setMine(!mine);
      setStartedBy(null);
      own.forgetProblem();
      if (mine) send({ t: 'off' });
      else if (!own.isImpossible) send({ t: 'on', lang });
      if (mine) return turnOff();
      setDeclined(false);
      setReadAloud(true);
    },
  };
}
