/** Whether bubble text can be selected. On phones a long press opens the menu instead, which can copy the text. */
export const TEXT_SELECTION = 'none';
