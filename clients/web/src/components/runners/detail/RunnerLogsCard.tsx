// The logs that a runner has uploaded, and a button that requests new ones.
import { Download, FileText, Upload } from 'lucide-react';
import { useState } from 'react';
import { toast } from 'sonner';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { DataTable } from '@/components/ui/DataTable.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { Tooltip } from '@/components/ui/Tooltip.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { formatFileSize } from '@/lib/files/file-size.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';
import { useRenewal } from '@/lib/realtime/use-renewal.ts';
import { type CachedRunnerLog, listRunnerLogs, requestLogUpload } from '@/lib/runners/runner-client.ts';
import { outsideAddress } from '@/lib/window/outside-address.ts';
import { isUnderWay, logStatus } from './log-uploads.ts';

/**
 * Lists the logs of a runner and lets the user request a new upload. A request is followed by one
 * fetch of the list; if that shows an upload under way, the list is renewed every 5000 ms until
 * none is left. The rows thus follow the progress without a state of their own, and the outcome
 * column ends in a download link, an error or a dash.
 */
const POLL_INTERVAL = 5000;

export function RunnerLogsCard({ runnerId, runnerStatus }: { runnerId: number; runnerStatus: string }) {
  const t = useTranslations();
  const { org = '' } = useParams();
  // Covers the request and the fetch after it, not the runner's own upload, whose progress is
  // shown by the status in its row.
  const [uploading, setUploading] = useState(false);
  const {
    data: logs,
    error,
    refetch,
    renew,
  } = useAsyncData(async () => (await listRunnerLogs(org, runnerId)).items, [org, runnerId], {
    keepPreviousData: true,
  });

  // The interval is worked out anew from the latest list on each render. It is undefined before
  // the first list is there and again as soon as no log is under way, so polling ends by itself.
  useRenewal(renew, { everyMs: logs && isUnderWay(logs) ? POLL_INTERVAL : undefined });

  const upload = async () => {
    setUploading(true);
    try {
      await requestLogUpload(org, runnerId);
      toast.success(t('runners.logs.uploadSuccess'));
      // Awaited so that the button stays busy until the list has been fetched again.
      await refetch();
    } catch (error) {
      console.error('Failed to request a log upload:', error);
      toast.error(t('runners.logs.uploadFailed'));
    }
    // Reached after a failure too, because the catch doesn't throw again; otherwise the button
    // would keep loading.
    setUploading(false);
  };

  // The button works only while the status is exactly `online`. Its tooltip sits on a span around
  // it, since a disabled button doesn't reliably receive the pointer events that a tooltip needs.
  const isOnline = runnerStatus === 'online';
  return (
    <Card
      flush
      className="@2xl:col-span-2"
      title={
        <span className="flex items-center gap-2">
          <FileText className="size-4 text-muted-foreground" />
          {t('runners.logs.title')}
        </span>
      }
      actions={
        <Tooltip content={isOnline ? undefined : t('runners.logs.offlineHint')}>
          <span>
            <Button
              type="button"
              variant="outline"
              size="sm"
              loading={uploading}
              disabled={!isOnline}
              onClick={upload}
            >
              {!uploading && <Upload />}
              {t(uploading ? 'runners.logs.uploading' : 'runners.logs.upload')}
            </Button>
          </span>
        </Tooltip>
      }
    >
      <DataTable
        className="rounded-none border-0"
        label={t('runners.logs.title')}
        items={logs}
        keyOf={(log) => log.id}
        loadingRows={1}
        empty={t('runners.logs.noLogs')}
        error={error && { what: 'logs', onRetry: refetch }}
        columns={[
          {
            id: 'status',
            header: t('runners.detail.status'),
            cell: ({ status }) => <LogStatus status={status} />,
          },
          {
            id: 'size',
            header: t('runners.logs.size'),
            numeric: true,
            // A size of 0 becomes a dash instead of a formatted zero.
            cell: ({ size_bytes }) => (size_bytes > 0 ? formatFileSize(size_bytes) : '-'),
          },
          {
            id: 'requested',
            header: t('runners.logs.requestedAt'),
            cell: ({ created_at }) => <RelativeTime time={created_at} format="words" missing="-" />,
          },
          {
            id: 'outcome',
            header: t('runners.detail.actions'),
            grows: true,
            cell: (log) => <LogOutcome log={log} />,
          },
        ]}
      />
    </Card>
  );
}

function LogStatus({ status }: { status: string }) {
  const t = useTranslations();
  const { tone, isActive, labelKey } = logStatus(status);
  return (
    <StateTag tone={tone} icon={isActive && <Spinner size="sm" className="size-3" />}>
      {t(labelKey)}
    </StateTag>
  );
}

/**
 * Picks one of three outcomes: a link for a completed log, the message for a failed one, and a
 * dash for the rest. A log that is still under way therefore shows the dash.
 */
function LogOutcome({ log: { status, download_url, error_message } }: { log: CachedRunnerLog }) {
  const t = useTranslations('runners.logs');
  // The address counts only once the log is completed; with another status it is ignored, even if
  // the record already has one.
  const address = status === 'completed' ? outsideAddress(download_url) : undefined;
  // Only an address that starts with `http` becomes a link. A completed log without such an
  // address falls through both checks to the dash.
  if (address?.startsWith('http')) {
    return (
      <a
        href={address}
        target="_blank"
        rel="noreferrer noopener"
        className="focus-ring inline-flex items-center gap-1 rounded-sm text-primary hover:underline"
      >
        <Download className="size-4" />
        {t('download')}
      </a>
    );
  }
  // A failed log without a message gets the dash as well; its status cell still tells that it
  // failed.
  if (status === 'failed' && error_message) {
    return (
      <span className="text-destructive" title={error_message}>
        {error_message}
      </span>
    );
  }
  return '-';
}
