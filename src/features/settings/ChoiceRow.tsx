/** A setting with a few values: the row names the present one and opens the menu of all. */
import { useState } from 'react';
import type { IconName } from '@/foundation/ui/icons/Icon';
import { Row } from '@/foundation/ui/kit';
import { Sheet } from '@/foundation/ui/sheets';

interface ChoiceRowProps {
  icon: IconName;
  title: string;
  /** By value, in the order of the menu. */
  labels: Record<string, string>;
  value: string;
  /** What a stored value without a label counts as. */
  usual: string;
  onPick: (value: string) => void;
}

export function ChoiceRow({ icon, title, labels, value, usual, onPick }: ChoiceRowProps) {
  const [isOpen, setOpen] = useState(false);
  const chosen = Object.hasOwn(labels, value) ? value : usual;
  return (
    <>
      <Row icon={icon} title={title} value={labels[chosen]} onPress={() => setOpen(true)} />
      <Sheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        title={title}
        options={Object.entries(labels).map(([option, label]) => ({
          label,
          checked: option === chosen,
          onPress: () => onPick(option),
        }))}
      />
    </>
  );
}
