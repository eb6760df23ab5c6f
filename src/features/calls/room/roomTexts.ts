/** The texts at the top of a call, except for its title. */
import { ConnectionQuality, type Participant, Track } from 'livekit-client';
import type { Dictionary } from '@/i18n/en';
import { labelled } from '@/i18n/labelled';
import type { CallRoomProps } from '../roomTypes';
import type { CallRoomModel } from './useCallRoom';

/** Null while the call runs; its duration is shown then. */
export function statusText({ state, isHeld, isSettled }: CallRoomModel, props: CallRoomProps): string | null {
  const { labels } = props;
  if (isHeld && state.isConnected) return labels.onHold ?? '';
  if (state.isReconnecting || (props.reconnecting && !state.isConnected)) return labels.reconnecting;
  if (!state.isConnected) return labels.connecting;
  const { answered, callId, partnerId, waitingText } = props;
  // Phones that still ring are in the room too, but send nothing. Nor does a partner who muted before connecting.
  const isTalking = ({ identity, trackPublications }: Participant) =>
    !callId || trackPublications.size > 0 || (isSettled && identity === partnerId);
  if (answered && state.others.some(isTalking)) return null;
  const isJoining = answered && !isSettled && state.others.length > 0;
  return (!isJoining && waitingText) || labels.connecting;
}

/** The notices that apply, the most important one first. `weakOne` is the person whose network is weak. */
export function roomNotes(
  call: CallRoomModel,
  props: CallRoomProps,
  weakOne: Participant | undefined,
  t: Dictionary,
  lang: string,
): string[] {
  const { labels, answered, isGroup, title } = props;
  const { host, me, state, isHeld, effects } = call;
  const { others, cameras } = state;
  const nameOf = (person?: { name?: string }) => person?.name || title;

  const [other] = others;
  const isMuted = other?.getTrackPublication(Track.Source.Microphone)?.isMuted ?? call.isPartnerSilent;
  const [holder] = call.holders.values();
  const lastHand = host.hands[host.hands.length - 1];
  const isLost = ({ connectionQuality }: Participant) => connectionQuality === ConnectionQuality.Lost;
  // Pictures say it themselves. Phones that only ring send nothing.
  const lostOne = others.find(
    (one) => isLost(one) && one.trackPublications.size > 0 && !cameras.some(({ from }) => from === one),
  );
  const notes = [
    props.e2eeKey ? !answered && labels.encrypted : t.stkNotE2ETitle,
    lostOne && labelled(nameOf(lostOne), labels.reconnecting, lang),
    weakOne === me && labels.weakNetwork,
    weakOne && weakOne !== me && !isLost(weakOne) && labels.theirWeakNetwork(nameOf(weakOne)),
    !isGroup && call.isSettled && others.length === 1 && isMuted && labels.mutedThem(nameOf(other)),
    effects.isBlurRefused && labels.blurUnsupported,
    holder !== undefined && !isHeld && labels.heldBy?.(holder || title),
    host.mutedByHost && t.hostMutedYou,
    host.isEnabled && host.locked && t.callLockedNote,
    lastHand && t.handRaisedBy(nameOf(lastHand)),
  ];
  return notes.filter((note): note is string => !!note);
}
