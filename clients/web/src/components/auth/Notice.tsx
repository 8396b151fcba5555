// The sign-in pages say it with the notice of the UI kit.
export { Notice } from '@/components/ui/Notice.tsx';
