import type { MediaItem } from '@/media/pick';

export interface MediaPreviewResult {
  items: MediaItem[];
  /** One trimmed caption for each item. */
  captions: string[];
  hd: boolean;
  /** Each receiver may open the message once. Only for a single photo or video. */
  once: boolean;
}

export interface MediaPreviewProps {
  /** Contains at least one item. */
  items: readonly MediaItem[];
  /** The captions to begin with, one for each item. */
  captions?: readonly string[];
  /** False hides the HD switch, and `hd` is always false. */
  canHd?: boolean;
  /** False hides the view-once switch, and `once` is always false. */
  canOnce?: boolean;
  /**
   * Resolves when none of the items can be lost any more. The preview stays open until then, because reloading the page
   * could delete its files; the caller then closes it. If this rejects, the preview shows an error and stays as it was.
   */
  onSend: (result: MediaPreviewResult) => Promise<void>;
  /** The user closed the preview without sending. */
  onClose: () => void;
}
