// One use of a tool: a line that opens on what went in and what came out.
import { ChevronRight } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import type { AcpToolCall } from '@/lib/acp/acp-session.ts';
import { showDirectionMarks } from './direction-marks.ts';
import { ToolStatusIcon } from './ToolStatusIcon.tsx';

/**
 * Draws one tool call as a button line with a body beneath it that exists only while the card is
 * open. The card holds no state: the parent passes isOpen and changes it when onToggle is called.
 * Until the status is 'completed', a pulsing layer covers the card; the button and the body are
 * positioned and come later, so they are painted above that layer and still take clicks.
 */
export interface AcpToolCallCardProps {
  toolCall: AcpToolCall;
  isOpen: boolean;
  onToggle: () => void;
}

/**
 * Shared by the three text blocks. On its own it leaves long lines unbroken, so the arguments
 * scroll sideways; the result and the error add wrapping.
 */
const textLook = 'max-h-80 overflow-auto rounded-sm px-2 py-1.5 font-mono text-xs';

export function AcpToolCallCard({ toolCall, isOpen, onToggle }: AcpToolCallCardProps) {
  // Each text gets its block only when it isn't empty, so an open card may show none, one or
  // several of them.
  const { argumentsJson, resultText, errorMessage } = toolCall;
  return (
    <div className="relative overflow-hidden rounded-md border">
      {toolCall.status !== 'completed' && <div className="absolute inset-0 animate-pulse bg-info/10" />}
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={onToggle}
        className="focus-ring-inset relative flex h-7 w-full items-center gap-2 rounded-md px-2 hover:bg-accent/60"
      >
        <ChevronRight
          className={cn(
            'size-3.5 shrink-0 text-muted-foreground transition-transform',
            isOpen && 'rotate-90',
          )}
        />
        <ToolStatusIcon toolCall={toolCall} />
        <span className="truncate font-mono text-xs">{showDirectionMarks(toolCall.toolName)}</span>
      </button>
      {isOpen && (
        <div className="relative flex flex-col gap-1.5 pr-2 pb-2 pl-7.5">
          {argumentsJson && (
            <pre className={cn(textLook, 'bg-muted')}>{showDirectionMarks(argumentsJson)}</pre>
          )}
          {resultText && (
            <pre className={cn(textLook, 'whitespace-pre-wrap break-words bg-success/10')}>{resultText}</pre>
          )}
          {errorMessage && (
            <pre
              className={cn(textLook, 'whitespace-pre-wrap break-words bg-destructive/10 text-destructive')}
            >
              {errorMessage}
            </pre>
          )}
        </div>
      )}
    </div>
  );
}
