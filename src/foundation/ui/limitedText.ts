import type { Dictionary } from '@/i18n/en';
import { showAlert } from '../alerts';

/** Limits a text field. A field cuts a long pasted text without a word, so this tells the user. */
export const limitedText = (most: number, value: string, onChange: (text: string) => void, t: Dictionary) => ({
  maxLength: most,
  value,
  onChangeText(next: string) {
    const isPasted = next.length > value.length + 1;
    if (isPasted && next.length >= most) showAlert('', t.textWasCut);
    onChange(next);
  },
});
