/** Types of statuses as the screens use them. */

export type StatusKind = 'text' | 'image' | 'video';

/** What the poster wrote and how to show it. Sent encrypted, without the fields that do not apply. */
export interface StatusContent {
  /** The text of a text status, or the caption of a photo or video. */
  text?: string;
  /** Background and font of a text status. The font is an index into `STATUS_FONTS`. */
  bg?: string;
  font?: number;
  /** Marks a voice status, which is a video without a picture. */
  au?: true;
  /** Size in pixels. */
  w?: number;
  h?: number;
  /** Duration in ms. */
  ms?: number;
  /** Base64 key of the stored file. Absent when the file is not encrypted. */
  fk?: string;
  /** Number of stored parts, if the file is split. */
  parts?: number;
  /** Who may reply: nobody ("n"), only the users in `ro` ("s"), or everybody ("e" or absent). */
  rp?: 'n' | 's' | 'e';
  ro?: string[];
  /** Forbid reposting, forwarding to chats, and sharing with other apps. */
  xr?: true;
  xf?: true;
  xo?: true;
  /** Forbids all three. Only older statuses have this flag. */
  ns?: true;
}

/** A row of `status_feed` or `status_moments` with its body decrypted. */
export interface StatusItem {
  id: string;
  user_id: string;
  kind: StatusKind;
  /** Null when this device can't decrypt it. */
  content: StatusContent | null;
  media_path: string | null;
  created_at: string;
  seen: boolean;
  /** Number of viewers. Always 0 for statuses of others. */
  views: number;
  /** The time until which the status stays pinned as a moment; see `isForever`. */
  pinned_until: string | null;
  group_id: string | null;
  group_title: string | null;
  group_photo: string | null;
  /** Name, phone number and avatar of the poster. */
  name: string;
  phone: string;
  avatar_path: string | null;
}

/** One circle of the discover tab: the statuses of one poster or one group. */
export interface StatusPerson {
  /** The poster's user id, or "g_" and the group's id. Also the parameter of the viewer's route. */
  key: string;
  group_id: string | null;
  /** Poster of the first item. */
  user_id: string;
  name: string;
  phone: string;
  avatar_path: string | null;
  /** In feed order. */
  items: StatusItem[];
  allSeen: boolean;
  /** When the newest status was posted. */
  last: string;
}

/** A local file to post. */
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
