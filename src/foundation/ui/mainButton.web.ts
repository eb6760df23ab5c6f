import type { TextInputProps } from 'react-native';

export const mainButton = { dataSet: { main: '' } };

/** The button after the field, in the smallest part of the page that has one. A save button can stand above the form. */
function mainButtonOf(field: HTMLElement): HTMLElement | undefined {
  for (let part = field.parentElement; part; part = part.parentElement) {
    const buttons = [...part.querySelectorAll<HTMLElement>('[data-main]')].filter(
      (one) => one.checkVisibility?.() ?? true,
    );
    const isAfter = (one: HTMLElement) => field.compareDocumentPosition(one) & Node.DOCUMENT_POSITION_FOLLOWING;
    if (buttons.length) return buttons.find(isAfter) ?? buttons.at(-1);
    if (part.matches('[aria-modal]')) return undefined;
  }
  return undefined;
}

/** Props of a text field. Enter presses the form's button, as on any page. */
export const pressesMainButton: TextInputProps = {
  blurOnSubmit: false,
  onSubmitEditing({ target }) {
    // A disabled button ignores this.
    if ((target as unknown) instanceof HTMLElement) mainButtonOf(target as unknown as HTMLElement)?.click();
  },
};
