// Samples of everything that shows a state in a colour.
import { Play } from 'lucide-react';
import { TONES, type Tone } from '@/theme/tones.ts';
import { Badge } from './Badge.tsx';
import { cn } from './class-names.ts';
import { StateTag } from './StateTag.tsx';

/**
 * Draws one row of samples for each key of TONES, so a tone added there appears here by itself.
 * Object.keys returns plain strings, hence the cast to Tone for the lookups and props. The tag of
 * fixed width gets a text too long for it.
 */
export function StateSamples() {
  return (
    <section id="states" className="flex flex-col gap-3">
      <h2 className="font-semibold text-base">States</h2>
      {(Object.keys(TONES) as Tone[]).map((tone) => (
        <div key={tone} className="flex items-center gap-3">
          <span className={cn('w-24', TONES[tone].color)}>{tone}</span>
          <span className={cn('size-2 rounded-full', TONES[tone].dotColor)} />
          <StateTag tone={tone}>Running</StateTag>
          <StateTag tone={tone} icon={<Play />} className="w-32">
            A state with far too many words
          </StateTag>
          <Badge variant={tone}>Running</Badge>
        </div>
      ))}
    </section>
  );
}
