/** What the infrastructure page gives the section that it shows. */
export interface InfraSectionProps {
  /** The organisation of the address. */
  orgSlug: string;
  /** Not a number when the address names no item, or none that can be read. */
  selectedId: number;
  idMissing: boolean;
  onBack: () => void;
}
