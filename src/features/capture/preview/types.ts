import type { MediaItem } from '@/media/pick';

export interface MediaPreviewResult {
  items: MediaItem[];
  /** One for each item, without blanks around it. */
  captions: string[];
  hd: boolean;
  /** Whoever gets it may open it once. Only for a single photo or video. */
  once: boolean;
}

export interface MediaPreviewProps {
  /** At least one. */
  items: readonly MediaItem[];
  /** Off: without the switch for HD, and `hd` is false. */
  canHd?: boolean;
  /** Off: without the switch for view-once, and `once` is false. */
  canOnce?: boolean;
  /**
   * Ends when nothing chosen can get lost any more. Until then the preview stays, since its files may be gone with the page;
   * the caller closes it then. When it fails, a notice is shown and the preview stays as it was.
   */
  onSend: (result: MediaPreviewResult) => Promise<void>;
  /** The user left without sending. */
  onClose: () => void;
}
