import type { E2EEOptions, LocalVideoTrack, RemoteTrackPublication, RemoteVideoTrack, Room } from 'livekit-client';

export type SoundOutput = 'speaker' | 'earpiece' | 'headset' | 'bluetooth';

export interface PictureProps {
  track: LocalVideoTrack | RemoteVideoTrack;
  /** Shows the whole video with bars beside it, instead of cropping it to fill its space. */
  isWhole?: boolean;
  isMirrored?: boolean;
  /** The video lies over another one. Phones need to know this, because they draw videos on separate layers. */
  isOnTop?: boolean;
}

/** What a room needs from the device. The media client itself is the same on all platforms. */
export interface MediaDevice {
  /** Call this before creating the first room. Further calls do nothing. */
  prepare(): void;
  /** Encrypts audio and video with one key that all participants have. */
  encrypt(key: string, isHere: (participant: string) => boolean): Promise<{ options: E2EEOptions; close(): void }>;
  /** Plays the audio tracks of a room, except those that `isPlayable` rejects. */
  hear(room: Room, isPlayable: (publication: RemoteTrackPublication) => boolean): void;
  /** Starts the others' audio where it was blocked. Resolves to false if that needs a tap of the user. */
  startPlaying(room: Room): Promise<boolean>;

  /** Takes over the phone's audio. `video` decides which output is preferred. */
  startSound(video: boolean): Promise<void>;
  stopSound(): Promise<void>;
  /** False where only the system can choose the audio output. */
  readonly choosesOutput: boolean;
  outputs(): Promise<SoundOutput[]>;
  selectOutput(output: SoundOutput): Promise<void>;

  /** Videos of others freeze while the app is in the background, and need a new subscription. */
  readonly losesPictures: boolean;
  /** False for computers, whose camera has no other side. */
  canSwitchCamera(track: LocalVideoTrack): boolean;
  readonly canShareScreen: boolean;
  readonly canMinimize: boolean;
  /** Shrinks the call to a picture-in-picture window above other apps. */
  minimize(): void;
  /** Applies effects to the camera's video, by their native names. */
  setEffects(track: LocalVideoTrack, names: readonly string[]): void;
  readonly hasEffects: boolean;
  /** Whether a screen reader is on. Browsers don't reveal this. */
  usesScreenReader(): Promise<boolean>;
}
