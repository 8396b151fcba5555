// A usage chart, loaded on demand together with its library.
import { onDemand } from '@/components/ui/on-demand.tsx';
import type { UsageChartsProps } from './UsageCharts.tsx';

export const UsageChart = onDemand<UsageChartsProps>(() => import('./UsageCharts.tsx'));
