// @ts-expect-error: only the browser has it, so the types don't know it.
import { StyleSheet, unstable_createElement } from 'react-native';
import { typeface } from '@/foundation/ui/typeface';
import { faces, weightOf } from './fontFiles';

/**
 * Styles choose a weight only by the name of its font. For letters that the font lacks (Cyrillic, Arabic, Chinese, half
 * of the Vietnamese ones), a browser uses another font, in the weight of the CSS rules.
 */
export function addFontWeights(): void {
  const rules = Object.keys(faces).map((face) => {
    const { text } = StyleSheet.create({ text: { fontFamily: typeface(face) } });
    const { className } = unstable_createElement('div', { style: text }).props;
    // The attribute finds styles that were not made by `StyleSheet.create`.
    return `.${className},[style*="${face}"]{font-weight:${weightOf(face)}}`;
  });
  const sheet = document.createElement('style');
  sheet.textContent = rules.join('\n');
  document.head.append(sheet);
}
