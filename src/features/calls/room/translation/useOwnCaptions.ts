/** Transcribes the user's speech for the others, either on the phone or with the interpreter service. */
import { type Room, Track } from 'livekit-client';
import { useEffect, useRef, useState } from 'react';
import { RuzuCall } from '@/foundation/phone/companion';
import { cutText } from '@/foundation/text/cutText';
import { useLatest } from '../useLatest';
import type { CaptionFrame } from './captionFrames';
import { type Interpreters, startInterpreters } from './interpreters';
import { speechTag } from './languages';

const LONGEST_TEXT = 500;
const TYPING_MS = 1500;

interface Speaking {
  /** The user turned translation on and is connected. */
  isOn: boolean;
  /** The microphone is on, and the call isn't on hold. */
  isHeard: boolean;
  /** A text is being read aloud, which the microphone would pick up. */
  isReading: boolean;
  lang: string;
  callId: string | undefined;
  /** The languages that the interpreter service translates into. */
  targets: readonly string[];
  send(frame: CaptionFrame): void;
}

type Cloud = 'try' | 'on' | 'off';

const nextNumber = (counts: ReadonlyMap<string, number>, of: string) => (counts.get(of) ?? 0) + 1;

export function useOwnCaptions(room: Room, { isOn, isHeard, isReading, lang, callId, targets, send }: Speaking) {
  const isListening = isHeard && !isReading;
  const [cloud, setCloud] = useState<Cloud>(callId ? 'try' : 'off');
  const [problem, setProblem] = useState<string | null>(null);
  const latest = useLatest({ isHeard, isListening, send });
  const counts = useRef(new Map<string, number>());
  const interpreters = useRef<Interpreters>(undefined);
  const canCaption = RuzuCall.canLiveCaption();

  const isByPhone = isOn && canCaption && (cloud === 'off' || !targets.length);
  useEffect(() => {
    if (!isByPhone) return;
    let typingAt = 0;
    const captions = RuzuCall.onCaption(({ text, final }) => {
      // The phone may still deliver speech from before it was muted. That must not be sent. But the end of a sentence may
      // also arrive while another text is already being read aloud.
      if (!latest.current.isHeard) return;
      const { send } = latest.current;
      const now = Date.now();
      if (final) {
        const n = nextNumber(counts.current, 'own');
        counts.current.set('own', n);
        send({ t: 'cap', text: cutText(text, LONGEST_TEXT), lang, n });
      } else if (now - typingAt > TYPING_MS) {
        typingAt = now;
        send({ t: 'typing' });
      }
    });
    const failures = RuzuCall.onCaptionError(({ reason }) => setProblem(reason || 'failed'));
    if (!RuzuCall.startLiveCaptions(speechTag(lang))) setProblem('unsupported');
    else if (!latest.current.isListening) RuzuCall.pauseLiveCaptions(true);
    return () => {
      captions.remove();
      failures.remove();
      RuzuCall.stopLiveCaptions();
    };
  }, [isByPhone, lang, latest]);

  const microphone = room.localParticipant.getTrackPublication(Track.Source.Microphone)?.track?.mediaStreamTrack;
  const wanted = isOn && cloud !== 'off' ? targets.join() : '';
  useEffect(() => {
    if (!wanted || !callId || !microphone) return;
    const running = startInterpreters({
      callId,
      microphone,
      targets: wanted.split(','),
      onText(to, text, final) {
        if (!latest.current.isHeard) return;
        const n = nextNumber(counts.current, to);
        if (final) counts.current.set(to, n);
        latest.current.send({ t: 'itr', text: cutText(text, LONGEST_TEXT), to, final, n });
      },
      // After the service has ended, the phone's own captions take over for the rest of the call.
      onRunning: (isRunning) => setCloud((old) => (old === 'off' || !isRunning ? 'off' : 'on')),
    });
    running.pause(!latest.current.isListening);
    interpreters.current = running;
    return () => {
      interpreters.current = undefined;
      running.stop();
    };
  }, [wanted, callId, microphone, latest]);

  useEffect(() => {
    if (isByPhone) RuzuCall.pauseLiveCaptions(!isListening);
    interpreters.current?.pause(!isListening);
  }, [isByPhone, isListening]);

  return {
    cloud,
    /** Neither the phone nor the interpreter service can transcribe the user's speech. */
    isImpossible: !canCaption && cloud === 'off',
    problem: isOn && !canCaption && (cloud === 'off' || !targets.length) ? 'unsupported' : problem,
    forgetProblem: () => setProblem(null),
  };
}
