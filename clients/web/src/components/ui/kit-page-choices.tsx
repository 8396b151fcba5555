// Samples of searchable choices for the kit page.
import { useState } from 'react';
import { FormField } from './FormField.tsx';
import { MultiSelect } from './MultiSelect.tsx';
import { SearchSelect } from './SearchSelect.tsx';

/**
 * Shows the single and the multiple choice with one long list, and the single one also while
 * loading and with nothing to choose. The 800 options are built once and shared. Every ninth from
 * index 4 on (4, 13, 22) has a long name to test the width, index 0 has a detail and index 3 can't
 * be chosen.
 */
const branches = Array.from({ length: 800 }, (_, index) => ({
  value: `b${index}`,
  text: index % 9 === 4 ? `feature/a-branch-whose-name-tells-the-whole-story-of-it-${index}` : `fix/${index}`,
  detail: index === 0 ? '(default)' : undefined,
  disabled: index === 3,
}));

export function Choices() {
  // Also set by the loading and the empty sample, but those always get an empty `value` and never
  // show it.
  const [branch, setBranch] = useState('');
  // Starts with a short name and, as 4 % 9 is 4, a long one.
  const [labels, setLabels] = useState<string[]>(['b1', 'b4']);
  return (
    <section className="grid grid-cols-3 gap-4">
      <FormField label="Branch" htmlFor="search-select">
        <SearchSelect
          id="search-select"
          label="Branch"
          placeholder="Choose a branch"
          options={branches}
          value={branch}
          onChange={setBranch}
        />
      </FormField>
      <FormField label="Branches" htmlFor="multi-select">
        <MultiSelect
          id="multi-select"
          label="Branches"
          placeholder="Choose branches"
          options={branches}
          values={labels}
          onChange={setLabels}
        />
      </FormField>
      <div className="grid grid-cols-2 gap-4">
        <FormField label="Loading" htmlFor="loading-select">
          <SearchSelect
            id="loading-select"
            label="Loading"
            options={undefined}
            value=""
            onChange={setBranch}
          />
        </FormField>
        <FormField label="Empty" htmlFor="empty-select">
          <SearchSelect id="empty-select" label="Empty" options={[]} value="" onChange={setBranch} />
        </FormField>
      </div>
    </section>
  );
}
