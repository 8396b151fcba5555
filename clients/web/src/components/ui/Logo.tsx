// The product's mark: a tile with a pair of spread wings. It fills the box that its caller sizes.
import mark from '../../../public/icons/icon.svg?inline';

export function Logo({ className }: { className?: string }) {
  return <img src={mark} alt="" draggable={false} className={className} />;
}
