// Samples of a detail page, wide and narrow.
import { Plus } from 'lucide-react';
import { Button } from './Button.tsx';
import { DetailLayout, DetailRailToggle } from './DetailLayout.tsx';
import { IconButton } from './IconButton.tsx';
import { PageHeader } from './PageHeader.tsx';
import { Fact, Facts, RailSection } from './RailSection.tsx';
import { StateTag } from './StateTag.tsx';

/**
 * Puts the same page content and side rail into `DetailLayout` in four frames, one for each pair
 * of narrow behaviour and width. The rail is a constant element that all four layouts receive, and
 * each mounts its own copy. It holds the awkward cases on purpose: a branch name too long for its
 * column, a fact without a value, and a section with a count and an action.
 */
const rail = (
  <>
    <RailSection title="Details">
      <Facts>
        <Fact label="State">
          <StateTag tone="success">Running</StateTag>
        </Fact>
        <Fact label="Branch" mono>
          fix/refunds-that-were-paid-out-twice-and-a-long-name
        </Fact>
        <Fact label="Due" />
      </Facts>
    </RailSection>
    <RailSection
      title="Working pods"
      count={3}
      action={
        <IconButton label="New pod" className="-mr-2 size-6">
          <Plus />
        </IconButton>
      }
    >
      Refund bug
    </RailSection>
  </>
);

/**
 * The width is set on the frame around each layout, so wide and narrow can be compared in one
 * window. `width` is enough as a key because each inner list holds every width once.
 */
export function DetailSamples() {
  return (
    <section id="details" className="flex flex-wrap gap-4">
      {(['below', 'drawer'] as const).map((whenNarrow) =>
        ['w-[50rem]', 'w-96'].map((width) => (
          <div key={width} className={`${width} h-80 max-w-full overflow-hidden rounded-md border`}>
            <DetailLayout rail={rail} railLabel="Details" whenNarrow={whenNarrow}>
              <div className="flex flex-col gap-3 p-4">
                <PageHeader
                  title="Refunds are paid twice"
                  actions={
                    <>
                      <Button size="sm" variant="outline">
                        Edit
                      </Button>
                      <DetailRailToggle label="Details" />
                    </>
                  }
                />
                <p>Whoever cancels a ticket within a minute gets the money back twice.</p>
              </div>
            </DetailLayout>
          </div>
        )),
      )}
    </section>
  );
}
