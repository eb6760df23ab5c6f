/** "Label: value". French has a non-breaking space before the colon, Chinese and Japanese have a wide one. */
export function labelled(label: string, value: string, lang: string): string {
  if (lang === 'zh' || lang === 'ja') return `${label}：${value}`;
  return `${label}${lang === 'fr' ? '\u00a0' : ''}: ${value}`;
}
