console.log('Plenora');
