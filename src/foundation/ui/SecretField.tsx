import { useState } from 'react';
import type { FieldProps } from './kit/Field';
import { Field } from './kit/Field';

/** A field for a password or a code, which hides the text and keeps the keyboard from learning it. */
export const SecretField = (props: FieldProps) => (
  <Field secureTextEntry autoCapitalize="none" autoCorrect={false} autoComplete="off" {...props} />
);

/** The secret that the user types into such a field, and what was wrong with it until they change it. */
export function useSecret<Problem extends string>() {
  const [typed, setTyped] = useState('');
  const [problem, setProblem] = useState<Problem | null>(null);
  const onChangeText = (text: string) => {
    setTyped(text);
    setProblem(null);
  };
  return { secret: typed.trim(), problem, setProblem, field: { value: typed, onChangeText } };
}
