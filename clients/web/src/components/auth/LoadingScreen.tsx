// A page whose content is loading. The message appears only after a moment.
import { Spinner } from '@/components/ui/Spinner.tsx';
import './light.css';

export function LoadingScreen({ message }: { message: string }) {
  return (
    <div className="auth-light h-full bg-chrome">
      <output className="flex h-full flex-col items-center justify-center gap-3 text-control text-muted-foreground [animation:fade_100ms_ease-out_200ms_backwards]">
        <Spinner />
        {message}
      </output>
    </div>
  );
}
