// A page that waits for what it is about. It says so only when that takes a moment.
import { Spinner } from '@/components/ui/Spinner.tsx';

export function LoadingScreen({ message }: { message: string }) {
  return (
    <output className="flex h-full flex-col items-center justify-center gap-3 bg-chrome text-control text-muted-foreground [animation:fade_100ms_ease-out_200ms_backwards]">
      <Spinner />
      {message}
    </output>
  );
}
