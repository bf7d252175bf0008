// Adds the sample module's pages to the module in development.
import { addSampleModule } from '../sample/sample_module';

addSampleModule();
