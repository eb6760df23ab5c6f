import { Chips } from '@/foundation/ui/Chips';
import { guessNetwork, NETWORK_KEYS, NETWORKS, type Network } from './networks';

interface NetworkChoiceProps {
  label: string;
  /** As typed. If it belongs to a network, no other one can be chosen. */
  number: string;
  value: Network | undefined;
  onChange: (network: Network) => void;
}

export function NetworkChoice({ number, ...props }: NetworkChoiceProps) {
  const own = guessNetwork(number);
  const options = NETWORK_KEYS.map((value) => ({
    value,
    text: NETWORKS[value].label,
    color: NETWORKS[value].color,
    disabled: !!own && own !== value,
  }));
  return <Chips options={options} {...props} />;
}
