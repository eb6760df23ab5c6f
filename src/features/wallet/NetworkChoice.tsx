import { Chips } from '@/foundation/ui/Chips';
import { NETWORK_KEYS, NETWORKS, type Network } from './networks';

const OPTIONS = NETWORK_KEYS.map((value) => ({ value, text: NETWORKS[value].label, color: NETWORKS[value].color }));

interface NetworkChoiceProps {
  label: string;
  value: Network;
  onChange: (network: Network) => void;
}

export const NetworkChoice = (props: NetworkChoiceProps) => <Chips options={OPTIONS} {...props} />;
