import { useEffect, useState } from 'react';
import { type PaymentsMode, paymentsMode } from './payments';

/** Undefined until loaded. */
export function usePaymentsMode(): PaymentsMode | undefined {
  const [mode, setMode] = useState<PaymentsMode>();
  useEffect(() => {
    paymentsMode().then(setMode);
  }, []);
  return mode;
}
