import { Empty } from '../../kit/feedback/empty.tsx';
import { t } from '../../kit/translator.ts';
import { useViewerContent, type ViewerProps } from '../frame/viewer.ts';
import { ViewerContent } from '../frame/viewer-content.tsx';
import { loadSheets } from './reading/load-sheets.ts';
import { Workbook } from './workbook.tsx';

export function SheetViewer(copy: ViewerProps) {
  const content = useViewerContent('sheet', copy, (url) => loadSheets(url, copy.file));
  return (
    <ViewerContent of={content}>
      {(sheets) => {
        if (sheets === 'too-large') return <Empty title={t('files.too-large')} />;
        const [first, ...others] = sheets;
        return first ? <Workbook sheets={[first, ...others]} /> : <Empty title={t('files.sheet-empty')} />;
      }}
    </ViewerContent>
  );
}
