/** The props of each section of the infrastructure page. */
export interface InfraSectionProps {
  /** The organisation of the address. */
  orgSlug: string;
  /** NaN when the address contains no valid id. */
  selectedId: number;
  idMissing: boolean;
  onBack: () => void;
}
