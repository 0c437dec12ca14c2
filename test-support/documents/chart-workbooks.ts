// Has charts of slides and Word pages open the workbooks behind them, as the running application does.
import { setChartWorkbooks } from '#charts/create/chart-workbook.ts';
import { embeddedWorkbooks } from '#xlsx/embedded/chart-workbook.ts';

setChartWorkbooks(embeddedWorkbooks);
