/** Speech-to-text belongs to a feature above this folder, which registers itself here. */
import type { Dictionary } from '@/i18n/en';

interface Transcriber {
  available(): boolean | Promise<boolean>;
  /** A transcript that was made earlier. `key` contains the id of the message and stands for its file. */
  savedTranscript(key: string): string | null | undefined;
  /** Resolves to null after a failure, which the transcriber reports to the user itself. */
  transcribe(key: string, file: string, lang: string, t: Dictionary): Promise<string | null | undefined>;
}

export let transcriber: Transcriber | null = null;

export function setTranscriber(made: Transcriber): void {
  transcriber = made;
}
