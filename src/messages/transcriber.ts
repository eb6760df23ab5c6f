/** Turning speech into text belongs to a feature above this folder, which signs up here. */
import type { Dictionary } from '@/i18n/en';

interface Transcriber {
  available(): boolean | Promise<boolean>;
  /** The text that was made earlier. */
  saved(messageId: string): string | null | undefined;
  /** Null after a failure, which it has told the user itself. */
  transcribe(messageId: string, file: string, lang: string, t: Dictionary): Promise<string | null | undefined>;
}

export let transcriber: Transcriber | null = null;

export function setTranscriber(made: Transcriber): void {
  transcriber = made;
}
