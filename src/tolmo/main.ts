// The entry point. A placeholder until the module's start is written.
document.body.textContent = 'Цифровой рубль';
