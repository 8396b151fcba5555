// The product's mark. It fills the box that its caller sizes.

export function Logo({ className }: { className?: string }) {
  return (
    <svg viewBox="0 0 400 400" aria-hidden="true" className={className}>
      <rect width="400" height="400" rx="88" fill="#3E7DC7" />
    </svg>
  );
}
