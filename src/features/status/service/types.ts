/** What a status is to the screens. */

export type StatusKind = 'text' | 'image' | 'video';

/** What the poster wrote and how to show it. It travels locked; what does not apply is left out. */
export interface StatusContent {
  /** A text status, or the caption of a photo or video. */
  text?: string;
  /** Background and font of a text status. The font is an index into `STATUS_FONTS`. */
  bg?: string;
  font?: number;
  /** A voice status, which is a video without a picture. */
  au?: true;
  /** Pixels. */
  w?: number;
  h?: number;
  /** Duration. */
  ms?: number;
  /** The key of the stored file, in base64; absent when it is stored as it is. */
  fk?: string;
  /** Stored parts of the file, when there are several. */
  parts?: number;
  /** Who may reply: nobody, or only those in `ro`. Absent or "e": everybody. */
  rp?: 'n' | 's' | 'e';
  ro?: string[];
  /** Forbid posting it again, sending it on in chats, and sharing it with other apps. */
  xr?: true;
  xf?: true;
  xo?: true;
  /** Forbids all three; only older statuses have it. */
  ns?: true;
}

/** A row of `status_feed` or `status_moments` with its body opened. */
export interface StatusItem {
  id: string;
  user_id: string;
  kind: StatusKind;
  /** Null when it can't be read on this device. */
  content: StatusContent | null;
  media_path: string | null;
  created_at: string;
  seen: boolean;
  /** How many saw it; 0 but for one's own. */
  views: number;
  /** The time until which the status stays pinned as a moment; see `isForever`. */
  pinned_until: string | null;
  group_id: string | null;
  group_title: string | null;
  group_photo: string | null;
  /** The poster's. */
  name: string;
  phone: string;
  avatar_path: string | null;
}

/** The statuses of one poster, or of one group: one circle of the discover tab. */
export interface StatusPerson {
  /** The poster's id, or "g_" and the group's. The viewer's route takes it. */
  key: string;
  group_id: string | null;
  /** Who posted the first item. */
  user_id: string;
  name: string;
  phone: string;
  avatar_path: string | null;
  /** In the order of the feed. */
  items: StatusItem[];
  allSeen: boolean;
  /** When the newest was posted. */
  last: string;
}

/** A file on this device that is to be posted. */
export interface StatusMedium {
  uri: string;
  width: number;
  height: number;
  durationMs?: number;
}

export interface StatusView {
  viewer: string;
  viewed_at: string;
  reaction: string | null;
}
