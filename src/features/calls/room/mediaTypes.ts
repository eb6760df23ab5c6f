import type { E2EEOptions, LocalVideoTrack, RemoteTrackPublication, RemoteVideoTrack, Room } from 'livekit-client';

export type SoundOutput = 'speaker' | 'earpiece' | 'headset' | 'bluetooth';

export interface PictureProps {
  track: LocalVideoTrack | RemoteVideoTrack;
  /** Shown as a whole, with bars beside it, instead of filling its place. */
  isWhole?: boolean;
  isMirrored?: boolean;
  /** Lies over another picture. Phones draw videos in layers of their own. */
  isOnTop?: boolean;
}

/** What a room needs of the device beside the media client, which is the same everywhere. */
export interface MediaDevice {
  /** Before the first room; again does nothing. */
  prepare(): void;
  /** Encrypts sound and pictures with one key that everybody in the call has. */
  encrypt(key: string, isHere: (participant: string) => boolean): Promise<{ options: E2EEOptions; close(): void }>;
  /** Lets the sound of a room be heard, but for what must not be played. */
  hear(room: Room, isPlayable: (publication: RemoteTrackPublication) => boolean): void;

  /** Takes over the phone's sound; `video` decides what it prefers. */
  startSound(video: boolean): Promise<void>;
  stopSound(): Promise<void>;
  /** False where the system alone decides where sound comes out. */
  readonly choosesOutput: boolean;
  outputs(): Promise<SoundOutput[]>;
  selectOutput(output: SoundOutput): Promise<void>;

  /** Pictures that arrive freeze while the app is in the background, and must be asked for anew. */
  readonly losesPictures: boolean;
  /** A computer's camera has no other side. */
  canSwitchCamera(track: LocalVideoTrack): boolean;
  readonly canShareScreen: boolean;
  readonly canMinimize: boolean;
  /** Shrinks the call to a small picture above other apps. */
  minimize(): void;
  /** Changes what the camera sends; by the names of the effects. */
  setEffects(track: LocalVideoTrack, names: readonly string[]): void;
  readonly hasEffects: boolean;
  /** Whether a screen reader speaks. A browser does not tell. */
  usesScreenReader(): Promise<boolean>;
}
