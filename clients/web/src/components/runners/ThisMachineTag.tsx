// Marks the runner that is the machine this application runs on.
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useThisMachineTexts } from '@/lib/runners/this-machine-texts.ts';

export function ThisMachineTag() {
  const machine = useThisMachineTexts();
  return (
    <StateTag tone="info" className="shrink-0">
      {machine('name')}
    </StateTag>
  );
}
