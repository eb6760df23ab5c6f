/**
 * What a screen hands to the media room (`room/`) and what the room reports back. The call screen and the screen of a call link
 * are the two that show one. `room/index.ts` is light: `CallRoom` from there loads the media client when it is first drawn.
 */
import type { ReactElement } from 'react';

/** Texts of the room view. What has no text is not offered there. */
export interface CallRoomLabels {
  mute: string;
  unmute: string;
  cameraOn: string;
  cameraOff: string;
  flip: string;
  speaker: string;
  hangUp: string;
  connecting: string;
  reconnecting: string;
  webNoCalls: string;
  audioOutput: string;
  outSpeaker: string;
  outEarpiece: string;
  outHeadset: string;
  outBluetooth: string;
  addPeople: string;
  encrypted: string;
  weakNetwork: string;
  theirWeakNetwork: (name: string) => string;
  turnedOnCamera: (name: string) => string;
  turnOnMine: string;
  mutedThem: (name: string) => string;
  shareScreen: string;
  stopShare: string;
  hold?: string;
  resumeCall?: string;
  onHold?: string;
  heldBy?: (name: string) => string;
  lowLight?: string;
  backgroundBlur?: string;
  blurUnsupported?: string;
  minimize?: string;
  swapVideo?: string;
  showControls?: string;
  translate?: string;
  interpreterNote?: string;
  turnOff?: string;
  readAloud?: string;
  translateStartedBy?: (name: string) => string;
  translateNoSpeech?: string;
  translateNoLanguage?: string;
  speaking?: (name: string) => string;
}

export interface CallRoomProps {
  /** Both from the pass. A new pass replaces the whole room. */
  url: string;
  token: string;
  /** The media of the room is encrypted with it. */
  e2eeKey?: string | null;
  /** Only the people in the call know the key. The room shows that it is end-to-end encrypted only then. */
  isKeyPrivate: boolean;
  /** Placed as a video call. */
  video: boolean;
  /** On screen. Until then the room stays connected, draws nothing, takes in no media and keeps the microphone off. */
  active: boolean;
  answered: boolean;
  isGroup: boolean;
  /** The other person or the group; also names whoever in the room has no name. */
  title: string;
  avatar: ReactElement;
  /** Stands there until the media client is loaded and the room can be drawn. */
  face?: ReactElement | null;
  callId?: string;
  /** "call-" and the call's id, or "link-" and the link's code. */
  roomName?: string;
  /** For live translation; English when absent. */
  lang?: string;
  /** The screen makes a new room after a failure. */
  reconnecting?: boolean;
  /** Status while the call is not answered or nobody else is there. */
  waitingText?: string;
  /** 6 when absent, 0 for no limit. */
  videoMaxPeople?: number;
  onInvite?: () => void;
  labels: CallRoomLabels;
  /** The room did not connect or was lost; once for each pass. */
  onError?: (reason: string) => void;
  onConnected?: () => void;
  /** Somebody else sends sound or a picture. */
  onRemoteMedia?: () => void;
  /** How many others are in the room. */
  onPeople?: (count: number) => void;
  /**
   * Everybody else left, and did not come back within some seconds. `onPeople` tells 0 at once: whoever knows already that the
   * call has ended need not wait for this.
   */
  onAllLeft?: () => void;
  /**
   * The person took part in this call on another device of theirs, which has their place in the room now. The call goes on
   * there, so it must not be finished here. All phones of a person that ring share one place: one that lost it stays silent and
   * takes it back when `active` turns true.
   */
  onTakenOver?: () => void;
  /** By a host, in group calls and call links. */
  onKicked?: (reason: 'removed' | 'ended') => void;
  /** The button in the room; with the number of others at that moment. */
  onHangUp?: (others: number) => void;
}
