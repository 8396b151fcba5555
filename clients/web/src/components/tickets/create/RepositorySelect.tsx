// Selects one of the organisation's repositories.
import { useEffect } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { NativeSelect } from '@/components/ui/NativeSelect.tsx';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';

/**
 * Offers the active repositories of the shared store in a native select, and loads them on mount
 * if needed. A failed load replaces the select with the error and a retry button. An unset value
 * is the empty string in the DOM and undefined for the caller.
 */
export interface RepositorySelectProps {
  id?: string;
  value: number | undefined;
  onChange: (id: number | undefined) => void;
  placeholder?: string;
  disabled?: boolean;
  required?: boolean;
}

export function RepositorySelect({
  id,
  value,
  onChange,
  placeholder = 'Select a repository...',
  disabled = false,
  required,
}: RepositorySelectProps) {
  const { isLoading, failures, fetchRepositories, ensureRepositories } = useRepositoryStore();
  const repositories = useRepositories().filter(({ is_active }) => is_active);
  // The effect must return nothing, as React would take a returned value for a cleanup function;
  // hence the void.
  useEffect(() => void ensureRepositories(), [ensureRepositories]);
  if (failures.list) {
    return (
      <p role="alert" className="flex items-center justify-between gap-2 text-destructive text-xs">
        {failures.list}
        <Button variant="outline" size="sm" onClick={() => void fetchRepositories()}>
          Retry
        </Button>
      </p>
    );
  }
  // With repositories already at hand, a reload in the background doesn't disable the select. Only
  // an empty list that is loading does.
  const isWaiting = isLoading && repositories.length === 0;
  return (
    <NativeSelect
      id={id}
      aria-required={required}
      value={value ?? ''}
      disabled={disabled || isWaiting}
      onChange={(event) => onChange(event.target.value ? Number(event.target.value) : undefined)}
      placeholder={isWaiting ? 'Loading repositories...' : placeholder}
    >
      {repositories.map((repository) => (
        <option key={repository.id} value={repository.id}>
          {repository.slug}
        </option>
      ))}
    </NativeSelect>
  );
}
