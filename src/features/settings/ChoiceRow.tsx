/** A setting with a few values: the row shows the current value and opens a menu with all of them. */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import type { IconName } from '@/foundation/ui/icons/Icon';
import { Body, Row } from '@/foundation/ui/kit';
import { Sheet } from '@/foundation/ui/sheets';
import { fs, space } from '@/foundation/ui/theme';

interface Choice<T> {
  value: T;
  label: string;
  hint?: string;
}

interface ChoiceRowProps<T> {
  icon?: IconName;
  title: string;
  /** Shown in the menu, above the choices. */
  hint?: string;
  choices: readonly Choice<T>[];
  value: T | undefined;
  /** Label for a value that is not among the choices. */
  otherwise: string;
  onPick: (value: T) => void;
}

export function ChoiceRow<T>({ icon, title, hint, choices, value, otherwise, onPick }: ChoiceRowProps<T>) {
  const [isOpen, setOpen] = useState(false);
  const label = choices.find((choice) => choice.value === value)?.label ?? otherwise;
  return (
    <>
      <Row icon={icon} title={title} value={label} onPress={() => setOpen(true)} />
      <Sheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        title={title}
        header={hint && <Body style={styles.hint}>{hint}</Body>}
        options={choices.map((choice) => ({
          label: choice.label,
          hint: choice.hint,
          checked: choice.value === value,
          onPress: () => onPick(choice.value),
        }))}
      />
    </>
  );
}

const styles = StyleSheet.create({
  hint: { fontSize: fs(14), lineHeight: fs(20), paddingHorizontal: space(5), paddingBottom: space(2) },
});
